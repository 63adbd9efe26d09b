/** Arranges the views of the radio and of jams, which their features draw at the start or when they are first shown. */
import { whenStarted } from '../../core/started';
import { restyleJam } from './jam-look';
import { restyleRadio } from './radio-look';

const LOOKS = [
  ['view-radio', 'radioTabSearch', restyleRadio],
  ['view-jam', 'jamStartView', restyleJam],
] as const;

export function startRestyledViews(): void {
  whenStarted(() => {
    for (const [id, content, restyle] of LOOKS) {
      const view = document.getElementById(id);
      const attempt = () => {
        if (!view || !document.getElementById(content)) return;
        view.removeEventListener('shown', attempt);
        restyle(view);
      };
      view?.addEventListener('shown', attempt);
      attempt();
    }
  });
}
