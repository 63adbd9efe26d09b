/** The switch in the settings. It doesn't say which design comes when: that is the surprise. */

import { addCard, settingsPage } from '../../frame/settings/settings-pages';
import { handleActions } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';

export function addSeasonCard(isOn: () => boolean, turn: (on: boolean) => void): void {
  const card = addCard(
    'design',
    html`<section class="card" id="seasonCard">
      <h3 class="label">Saison-Design</h3>
      <label class="option">
        <span class="muted small">Zu besonderen Zeiten im Jahr bekommt Kavoron ein eigenes Design – auch beim Start. Lass dich überraschen!</span>
        <input type="checkbox" role="switch" class="switch push" id="seasonOn" aria-label="Saison-Design" data-change="turn" />
      </label>
    </section>`,
  );
  const control = card.querySelector('input') as HTMLInputElement;
  handleActions(card, {
    turn() {
      turn(control.checked);
      window.dispatchEvent(new Event('kavoron-design-changed'));
    },
  });
  // Another device or window may have turned it.
  const read = () => {
    control.checked = isOn();
  };
  read();
  settingsPage('design').addEventListener('shown', read);
}
