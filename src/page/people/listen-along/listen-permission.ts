/** The settings' switch by which the user lets others hear along. */
import { haptic } from '../../core/haptic';
import { state } from '../../core/page';
import { requestQuietly } from '../../core/request';
import { onUserChange } from '../../core/session';
import { readText, writeText } from '../../core/storage';
import { t } from '../../core/text';
import { addCard, settingsPage } from '../../frame/settings/settings-pages';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';

/** What the user who is signed in allows; the player's reports read it too. */
const KEY = 'kavoron_allow_listeners';
/** The same for each user of this computer. */
const keyOf = (userId: number | string = '') => `${KEY}_${userId}`;

function changeUser(formerId: string): void {
  // Who has never touched the switch here has no value of their own yet.
  if (readText(keyOf(formerId)) === null) writeText(keyOf(formerId), readText(KEY) ?? '1');
  writeText(KEY, readText(keyOf(state.currentAuthUser?.id)));
}

function draw(): void {
  byId('listenPermissionToggle', HTMLInputElement).checked = readText(KEY) !== '0';
}

/** Says whether others may hear what plays here. */
export function toggleListenPermission(allowed: boolean): void {
  haptic(8);
  for (const key of [KEY, keyOf(state.currentAuthUser?.id)]) writeText(key, allowed ? '1' : '0');
  draw();
  if (allowed) return;
  // The others' lists lose the user at once, and not with the player's next report.
  const json = { track_name: null, playing: false, position_ms: 0, duration_ms: 0 };
  void requestQuietly('/api/listen/report', { json });
}

export function startListenPermission(): void {
  const card = addCard(
    'community',
    html`<section class="card" id="listenPermissionCard">
      <h3 class="label">${t('Live mithören')}</h3>
      <p class="hint">${t('Andere sehen dich im Jam-Bereich in der Liste „Wer hört gerade?“ und können live einsteigen. An deiner eigenen Wiedergabe ändert das nichts.')}</p>
      <label class="line option">
        <span>${t('Anderen das Mithören erlauben')}</span>
        <input type="checkbox" role="switch" class="switch push" id="listenPermissionToggle" data-change="allow" />
      </label>
    </section>`,
  );
  const toggle = card.querySelector('input') as HTMLInputElement;
  handleActions(card, { allow: () => toggleListenPermission(toggle.checked) });
  settingsPage('community').addEventListener('shown', draw);
  onUserChange(changeUser);
}
