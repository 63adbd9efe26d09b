/** Marks the body while the fullscreen player is open: what moves behind it then rests. */
import './fullscreen-flag.css';
import { byId } from '../../ui/markup/elements';

export function startFullscreenFlag(): void {
  const player = byId('fsPlayer');
  const mark = () => document.body.classList.toggle('kav-fs-open', player.classList.contains('show'));
  new MutationObserver(mark).observe(player, { attributeFilter: ['class'] });
  mark();
}
