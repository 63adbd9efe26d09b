/** Going live from OBS in the studio's place: the switch between the two, and what the panel's buttons do. */
import { page, state } from '../../../core/page';
import { requestQuietly } from '../../../core/request';
import { onSignInChange, onUserChange } from '../../../core/session';
import { t, tf } from '../../../core/text';
import { copyText } from '../../../ui/controls/copy-text';
import type { ActionCall } from '../../../ui/markup/actions';
import { byId } from '../../../ui/markup/elements';
import { netTest } from '../../live-stream/connection-test';
import { askOnAir } from '../../on-air/on-air-request';
import { watchBroadcast } from '../../watching/live-player';
import { addManagerActions, onManager, tellManager } from '../manager-events';
import { cfg, saveCfg } from '../manager-settings';
import { manager } from '../manager-state';
import { desk } from '../sending/quality-desk';
import { obsRec, rounded } from './obs-figures';
import { drawObsPanel, panel, renderObs, showObsTime } from './obs-panel';
import { askStatus, obs, obsMeta, obsPoll, startObsWatch } from './obs-status';

/**
 * A mode that was never chosen counts as the studio.
 */
const isObs = () => cfg.mode === 'obs';

/** Whoever is live from the studio, or about to be, needs its buttons. */
const isStudioBusy = () => manager.sid !== null || manager.starting;

/**
 * Brings the page in line with cfg.mode and changes no setting itself, so it can run again at any
 * time.
 */
function applyMode(): void {
  byId('view-onairmgr').classList.toggle('obs', isObs());
  byId('oamObs').hidden = !isObs();
  for (const button of byId('oamModes').querySelectorAll<HTMLElement>('button')) {
    const isOn = button.dataset['click'] === `mode ${isObs() ? 'obs' : 'studio'}`;
    button.classList.toggle('on', isOn);
    button.ariaPressed = String(isOn);
  }
  if (!isObs()) return;
  // Written here and not in renderObs, which runs with each report of the server and would
  // overwrite a title while it is being typed.
  byId('oamObsTitle', HTMLInputElement).value = cfg.title;
  renderObs();
}

/**
 * Anything but "obs" becomes the studio. The panel is drawn first with what is known already; the
 * poll then brings newer figures.
 */
function setMode(mode: string): void {
  cfg.mode = mode === 'obs' ? 'obs' : 'studio';
  saveCfg();
  applyMode();
  if (isObs()) void obsPoll();
}

/**
 * Only the way to OBS is barred. An OBS broadcast doesn't need its panel, so the studio can be
 * shown meanwhile.
 */
function chooseMode({ argument }: ActionCall): void {
  if (argument === 'obs' && isStudioBusy()) {
    page.showToast(t('Beende erst die Übertragung im Kavoron-Studio.'));
  } else setMode(argument);
}

async function renewKey(): Promise<void> {
  const question = t(
    'Neuen Stream-Schlüssel erzeugen? Der alte funktioniert dann nicht mehr – du musst den neuen in OBS eintragen.',
  );
  const ending = obs.d?.live ? ` ${t('Die laufende Übertragung wird beendet.')}` : '';
  if (!(await page.showConfirm(question + ending, 'OBS'))) return;
  // The screen may be on air.
  panel.show = false;
  // Drawn before the request, so the key disappears at once and the new one arrives hidden.
  renderObs();
  const reply = await askStatus({ json: { renew: true } });
  if (!reply) return;
  page.showToast(
    t(reply.ok ? 'Neuer Schlüssel erzeugt – jetzt in OBS eintragen' : (reply.error ?? 'Fehler')),
  );
}

async function stopBroadcast(): Promise<void> {
  if (!(await page.showConfirm(t('Übertragung wirklich beenden?'), 'On Air'))) return;
  const reply = await askOnAir('/api/onair/stop', { json: {} });
  page.showToast(t(reply.ok ? 'Beendet – stopp den Stream auch in OBS.' : (reply.error ?? 'Fehler')));
  // Asked after a refusal too, so that the panel shows what the server says and not what the
  // button was meant to do.
  await askStatus();
}

async function measure({ element }: ActionCall): Promise<void> {
  if (!(element instanceof HTMLButtonElement)) return;
  // Being disabled also tells renderObs to leave the label alone; otherwise a redraw during the
  // test would replace "Teste …".
  element.disabled = true;
  element.textContent = t('Teste …');
  const mbit = (await netTest(desk, false))?.mbit ?? null;
  // Has to come before renderObs, which writes the label back only on an enabled button.
  element.disabled = false;
  // A failed test keeps the earlier measurement and the rate recommended from it.
  if (mbit !== null) {
    panel.net = mbit;
    page.showToast(tf('Verbindung: {0} Mbit/s → {1} kbps', rounded(mbit), String(obsRec(mbit))));
  }
  renderObs();
}

/**
 * The studio has a title field of its own, which is kept the same. The server gets the title, and
 * obsMeta passes it on to the viewers.
 */
function storeTitle({ element }: ActionCall): void {
  if (!(element instanceof HTMLInputElement)) return;
  cfg.title = element.value;
  saveCfg();
  byId('oamTitle', HTMLInputElement).value = cfg.title;
  void requestQuietly('/api/onair/me', { json: { title: cfg.title } });
  obsMeta(true);
}

/**
 * The panel has to be drawn first: applyMode and renderObs look up elements by ids that exist only
 * afterwards.
 */
export function startObsMode(): void {
  drawObsPanel();
  addManagerActions({
    mode: chooseMode,
    obsshow() {
      panel.show = !panel.show;
      renderObs();
    },
    // Takes the key from the server's last answer, not from the page, so it can be copied while
    // dots hide it.
    obscopy: ({ argument }) => void copyText((argument === 'key' ? obs.d?.key : obs.d?.server) ?? ''),
    obsrenew: () => void renewKey(),
    obsstop: () => void stopBroadcast(),
    obswatch() {
      const id = manager.me?.id ?? state.currentAuthUser?.id;
      if (id !== undefined) watchBroadcast(id);
    },
    obsnet: (call) => void measure(call),
    obstitle: storeTitle,
    // Stores a plain true or false; until the switch is first used the setting is undefined, which
    // counts as on.
    obssong({ element }) {
      cfg.obsSong = element instanceof HTMLInputElement && element.checked;
      saveCfg();
      obsMeta(true);
    },
  });
  onManager('obs', renderObs);
  onManager('beat', showObsTime);
  // An OBS broadcast that already runs brings its panel up even if the studio was chosen last,
  // unless the studio is busy. setMode polls by itself, so the other branch polls only where OBS
  // was chosen before.
  onManager('opened', () => {
    if (manager.me?.ok && manager.me.live?.obs && !isObs() && !isStudioBusy()) setMode('obs');
    else if (isObs()) void obsPoll();
    // What has come into the manager since hears of it too.
    if (isObs() && obs.d?.live) tellManager('onAir', true);
  });
  // Whoever signs in next must not find the key readable because the last user had it shown.
  onSignInChange(() => {
    panel.show = false;
  });
  onUserChange(applyMode);
  startObsWatch();
  applyMode();
}
