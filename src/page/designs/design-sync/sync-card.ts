/** The settings' card that switches the design sync and tells how it stands. */
import { state } from '../../core/page';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { addCard, settingsPage } from '../../frame/settings/settings-pages';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';

const OFF_KEY = 'kavoron_design_sync_off';
/** How long the last event is news, in milliseconds. */
const NEWS = 120_000;

let news = { text: '', at: 0 };

export const isSyncOn = (): boolean => readText(OFF_KEY) !== '1';

function stateNow(): string {
  if (news.text && Date.now() - news.at < NEWS) return news.text;
  if (!isSyncOn()) return t('Aus – Design gilt nur auf diesem Gerät');
  return state.currentAuthUser ? t('Aktiv') : t('Nach dem Anmelden aktiv');
}

function drawCard(): void {
  byId('dsyncToggle', HTMLInputElement).checked = isSyncOn();
  byId('dsyncText').textContent = stateNow();
  byId('dsyncState').classList.toggle('on', isSyncOn());
}

export function tellSync(text: string): void {
  news = { text, at: Date.now() };
  drawCard();
}

/** `onSwitch` hears that the user has switched it on. */
export function addSyncCard(onSwitch: () => void): void {
  const card = addCard(
    'design',
    html`<section class="card" id="dsyncCard">
      <h3 class="label">Auf allen Geräten</h3>
      <p class="muted small">Design, Vollbild-Design und Layout werden in deinem Konto gespeichert und auf PC, Web, Handy und Mac beim Start übernommen.</p>
      <label class="line">
        <span class="line small" id="dsyncState"><i class="dsync-dot">●</i><span id="dsyncText" role="status"></span></span>
        <input type="checkbox" role="switch" class="switch push" id="dsyncToggle" aria-label="Auf allen Geräten" data-change="toggle" />
      </label>
    </section>`,
  );
  handleActions(card, {
    toggle({ element }) {
      const on = (element as HTMLInputElement).checked;
      writeText(OFF_KEY, on ? '0' : '1');
      news.text = '';
      if (on) onSwitch();
      drawCard();
    },
  });
  settingsPage('design').addEventListener('shown', drawCard);
}
