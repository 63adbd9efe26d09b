/** The bar below the stage: whether the user is live or may go live, the set's title, and the picture's quality. */
import { state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { grouped, t, tf } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { formatDuration } from '../on-air/on-air-parts';
import { screenConstraints } from './captures';
import { addManagerActions, managerAction, onManager, tellManager } from './manager-events';
import { cfg, type OnAirManagerSettings, saveCfg } from './manager-settings';
import { manager, screenLoopback } from './manager-state';

const isAutomatic = () => cfg.auto !== false;

/** Why the user can't go live, or will have to try again. */
function obstacle(): string | undefined {
  const { me } = manager;
  if (!me?.ok) return undefined;
  if (me.profile?.blocked) return 'Live gehen wurde für dein Konto von einem Admin gesperrt.';
  if (!me.encoder)
    return 'Auf dem Kavoron-Server fehlt ffmpeg mit H.264 – Live gehen ist dort nicht möglich.';
  if (me.slots_free === 0) return 'Gerade sind schon zu viele DJs live – bitte gleich nochmal versuchen.';
  return undefined;
}

function canGoLive(): boolean {
  const { me } = manager;
  const isBarred = me?.ok === true && (me.profile?.blocked === true || !me.encoder);
  return state.currentAuthUser !== null && !isBarred && managerAction('go') !== undefined;
}

function liveStatus(): Markup {
  const { started, ready, viewers, peak, warn, upload } = manager;
  return html`
    <b class="line"><span class="badge oam-live">Live</span>
      <span class="time no-i18n" id="oamTime">${formatDuration((Date.now() - started) / 1000)}</span></b>
    <span class="hint" id="oamVw">${
      ready
        ? `${tf('{0} Zuschauer', viewers)} · ${t('Spitze')} ${grouped(peak)}`
        : t('Server bereitet den Stream vor …')
    }</span>
    <span class="hint no-i18n" id="oamUp">${upload}</span>
    ${warn !== '' && html`<span class="hint oam-warn">${warn}</span>`}`;
}

function restingStatus(): Markup {
  const reason = obstacle();
  const { autoInfo } = manager;
  return html`
    <b class="line"><i class="dot ${!reason && 'on'}"></i>Bereit</b>
    ${
      reason
        ? html`<span class="hint oam-warn">${t(reason)}</span>`
        : isAutomatic() &&
          autoInfo !== '' &&
          html`<span class="hint no-i18n">${tf('Automatisch: {0}', autoInfo)}</span>`
    }`;
}

function renderHint(): void {
  const hint = byId('oamHint');
  hint.hidden = manager.screen !== null || manager.cam !== null;
  hint.textContent = t(
    screenLoopback() || !cfg.musicOn
      ? 'Ohne Bildschirm und Kamera sehen deine Zuschauer dein Profilbild und den Titel deines Sets.'
      : 'Ohne Bildschirm und Kamera sehen deine Zuschauer den Kavoron-Vollbild-Player mit deinem Song.',
  );
}

/** The keyboard stays at the button, whatever that does by now. */
function renderGo(isLive: boolean): void {
  const place = byId('oamGo');
  const hadKeyboard = place.contains(document.activeElement);
  redraw(
    place,
    isLive
      ? html`<button type="button" class="btn oam-go" data-click="stop">■ Beenden</button>`
      : html`<button type="button" class="btn oam-go ${manager.starting && 'busy'}" data-click="go" ${!canGoLive() && 'disabled'}>● Live gehen</button>`,
  );
  if (hadKeyboard) place.querySelector('button')?.focus({ preventScroll: true });
}

export function renderBar(): void {
  const isLive = manager.sid !== null;
  redraw(byId('oamSt'), isLive ? liveStatus() : restingStatus());
  renderGo(isLive);
  byId('oamQuality').hidden = isLive;
  const quality = byId('oamQual', HTMLSelectElement);
  quality.value = isAutomatic() ? 'auto' : cfg.quality;
  quality.disabled = manager.starting;
  const rate = byId('oamFps', HTMLSelectElement);
  rate.value = cfg.fps ?? '30';
  rate.disabled = isAutomatic() || manager.starting;
  renderHint();
  const failure = byId('oamErr');
  failure.hidden = manager.err === '';
  failure.textContent = manager.err;
}

/** Has a shared screen deliver what the picture needs from now on. */
function followSize(): void {
  const [track] = manager.screen?.getVideoTracks() ?? [];
  track?.applyConstraints(screenConstraints()).catch(() => {});
}

function chooseQuality(value: string): void {
  cfg.auto = value === 'auto';
  if (!cfg.auto) {
    cfg.quality = value as OnAirManagerSettings['quality'];
    manager.autoInfo = '';
  }
  saveCfg();
  tellManager(cfg.auto ? 'auto' : 'size');
}

export function startStatusBar(): void {
  const title = byId('oamTitle', HTMLInputElement);
  const showTitle = () => {
    title.value = cfg.title;
  };
  showTitle();
  onUserChange(showTitle);
  const storeTitle = () => {
    cfg.title = title.value;
    saveCfg();
  };
  addManagerActions({
    title({ event }) {
      storeTitle();
      if (event.type === 'change') tellManager('title');
    },
    quality: ({ element }) => element instanceof HTMLSelectElement && chooseQuality(element.value),
    rate({ element }) {
      if (!(element instanceof HTMLSelectElement)) return;
      cfg.auto = false;
      cfg.fps = element.value === '60' ? '60' : '30';
      saveCfg();
      tellManager('size');
    },
  });
  for (const name of ['source', 'size', 'auto', 'opened', 'onAir'] as const) onManager(name, renderBar);
  onManager('size', followSize);
  renderBar();
}
