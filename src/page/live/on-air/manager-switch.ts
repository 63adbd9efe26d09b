/** The settings' switch for going live oneself: it shows the manager's tab. Watching never needs it. */
import { page } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { addCard } from '../../frame/settings/settings-pages';
import { addTab, HOME, openView } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { html } from '../../ui/markup/markup';
import { managerIcon } from './on-air-parts';
import { isBroadcasting } from './own-broadcast';

const KEY = 'kavoron_onair_manager';
const VIEW = 'onairmgr';

export const isManagerOn = (): boolean => readText(KEY) === '1';

export const openManager = (): void => openView(VIEW);

/** `onChange` hears that the switch was turned. */
export function startManagerSwitch(onChange: () => void): void {
  const { tab, view } = addTab(VIEW, 'On Air Manager', managerIcon, 46);
  const showTab = () => {
    tab.hidden = !isManagerOn();
    // Who is live keeps the view, so that the broadcast can be ended.
    if (tab.hidden && view.classList.contains('active') && !isBroadcasting()) openView(HOME);
  };

  const card = addCard(
    'community',
    html`<section class="card stack" id="onairManagerCard">
      <label class="option">
        <h3 class="label">On Air Manager</h3>
        <input type="checkbox" class="switch push" id="onairMgrToggle" data-change="switch" ${isManagerOn() && 'checked'} />
      </label>
      <p class="hint">Selbst als DJ live gehen: Bildschirm teilen, Kamera und Mikrofon an, deine Kavoron-Musik läuft mit. Blendet links die Kategorie „On Air Manager“ ein. Zuschauen unter „On Air“ geht immer – auch ohne diesen Schalter.</p>
    </section>`,
    'streamerModeCard',
  );
  handleActions(card, {
    switch({ element }) {
      const on = element instanceof HTMLInputElement && element.checked;
      writeText(KEY, on ? '1' : '0');
      showTab();
      onChange();
      if (on) page.showToast(t('On Air Manager ist jetzt links in der Seitenleiste'));
    },
  });
  showTab();
}
