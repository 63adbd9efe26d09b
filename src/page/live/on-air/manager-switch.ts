/** The settings' switch for going live oneself: it shows the manager's tab. Watching never needs it. */
import { page } from '../../core/page';
import { t } from '../../core/text';
import { addCard } from '../../frame/settings/settings-pages';
import { addTab, HOME, openView } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';
import { isManagerOn, keepManagerOn, MANAGER } from './on-air-tabs';
import { isBroadcasting } from './own-broadcast';

const [VIEW] = MANAGER;

export const openManager = (): void => openView(VIEW);

/** `onChange` hears that the switch was turned. */
export function startManagerSwitch(onChange: () => void): void {
  const { tab, view } = addTab(...MANAGER);
  const showTab = () => {
    tab.hidden = !isManagerOn();
    // Who is live keeps the view, so that the broadcast can be ended.
    if (tab.hidden && view.classList.contains('active') && !isBroadcasting()) openView(HOME);
  };

  const card = addCard(
    'community',
    html`<section class="card" id="onairManagerCard">
      <h3 class="label">On Air Manager</h3>
      <label class="option">
        <span class="hint">Selbst als DJ live gehen: Bildschirm teilen, Kamera und Mikrofon an, deine Kavoron-Musik läuft mit. Blendet links die Kategorie „On Air Manager“ ein. Zuschauen unter „On Air“ geht immer – auch ohne diesen Schalter.</span>
        <input type="checkbox" role="switch" class="switch push" id="onairMgrToggle" aria-label="On Air Manager" data-change="switch" ${isManagerOn() && 'checked'} />
      </label>
    </section>`,
    'streamerModeCard',
  );
  handleActions(card, {
    switch({ element }) {
      const on = element instanceof HTMLInputElement && element.checked;
      keepManagerOn(on);
      showTab();
      onChange();
      if (on) page.showToast(t('On Air Manager ist jetzt links in der Seitenleiste'));
    },
  });
  showTab();
}
