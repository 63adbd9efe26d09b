/** The menu of the user's devices: a press on one brings the music there. */
import './device-menu.css';
import { API, page, state } from '../../core/page';
import { t } from '../../core/text';
import type { ConnectDevice } from '../../facades/account';
import { unfoldFrom } from '../../frame/top-bar/bar-popover';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { playPrevInQueue, togglePlay } from '../../player/playback/transport';
import { reportAchievement } from '../../server/badge-reports';
import { iconButton } from '../../ui/controls/icon-button';
import { type Action, handleActions, once } from '../../ui/markup/actions';
import { devicesIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import { amazonConnect } from './amazon-link';
import { connect, onConnectChange, tellConnectChange } from './connect-state';
import { send } from './device-commands';
import { iconOf } from './device-icons';
import { addLines, drawLines } from './device-lines';
import { isSteered, otherRow, ownRow, presets, transport, volumeSlider } from './device-rows';
import { alexaHandover } from './echo/echo-actions';
import { askEchos } from './echo/echo-poll';
import { alexaRows } from './echo/echo-rows';
import { deviceOf, echos, listedEchos } from './echo/echo-state';
import { setEchoLevel } from './echo/echo-volume';
import { askDevices } from './heartbeat';
import { playHere, transferTo } from './moving';
import { optimistic } from './remote-state';
import { disconnect } from './steering';

const NOT_ON_SERVER =
  'Der Kavoron-Server kennt den Geräte-Wechsel noch nicht – bitte kavoron_connect auf dem Server einspielen.';
const NO_OTHERS = 'Keine weiteren Geräte gefunden. Öffne Kavoron am Handy oder Mac mit demselben Konto.';

const button = iconButton('dtbConnectBtn', 'Geräte (Wiedergabe auf …)', devicesIcon);
const menu = create(html`<div id="connectMenu"></div>`);
/** Whose rows the menu shows, in their order. */
let shown: readonly ConnectDevice[] = [];

export function toggleMenu(force?: boolean): void {
  menu.togglePopover({ source: button, ...(typeof force === 'boolean' && { force }) });
}

/** For a server that can't steer the speakers itself. */
async function handOver(): Promise<void> {
  const say = (message: string) => {
    echos().message = message;
    tellConnectChange();
  };
  const { currentQueue: queue, currentIndex: index, shuffleOn: shuffle } = state;
  if (queue.length === 0 || index < 0) {
    say(t('Starte erst einen Titel aus deiner Bibliothek – dann kannst du ihn an Alexa übergeben.'));
    return;
  }
  say(t('Wird an Alexa übergeben …'));
  const position_ms = Math.round((await API.playerState()).position_ms);
  const { ok, message } = await alexaHandover({ queue, index, position_ms, shuffle });
  if (ok && (await API.playerState()).playing) await API.pause();
  say(message);
}

const hint = (text: string) => html`<p class="hint">${t(text)}</p>`;

function otherDevices(): (Markup | false)[] {
  if (!connect.available) return [hint(NOT_ON_SERVER)];
  if (shown.length === 0) return [hint(NO_OTHERS)];
  const rows = shown.flatMap((device, index) => [
    otherRow(device, index),
    ...(isSteered(device) ? [volumeSlider(), transport(), presets(device)] : []),
  ]);
  return [html`<h3 class="label">${t('Weitere Geräte')}</h3>`, ...rows];
}

function drawMenu(): void {
  redrawParts(menu, () => {
    shown = connect.devices.filter(({ is_self }) => !is_self);
    return [
      html`<h2 class="label">${t('Wiedergabe auf')}</h2>`,
      ownRow(),
      ...otherDevices(),
      ...alexaRows(),
      connect.controlling !== null &&
        html`<button type="button" class="menu-item" id="connectDisconnect" data-click="leave">${t('Fernsteuerung trennen')}</button>`,
    ];
  });
  const slider = menu.querySelector<HTMLInputElement>('#connectVol');
  if (slider && !slider.matches(':active')) {
    slider.value = String(Math.round((connect.remote?.volume ?? 1) * 100));
  }
}

function renderConnectUi(): void {
  const { controlling, menuOpen } = connect;
  button.classList.toggle('connected', controlling !== null);
  redraw(button, controlling ? iconOf(controlling) : devicesIcon);
  drawLines();
  if (menuOpen) drawMenu();
}

const closing =
  (work: Action): Action =>
  (call) => {
    toggleMenu(false);
    work(call);
  };

function choosePreset(index: number): void {
  const [key, label] = connect.remote?.eq_presets?.[index] ?? [];
  if (key === undefined) return;
  optimistic({ eq: key });
  send('eq', { preset: key });
  reportAchievement('eq');
  page.showToast(`🎚 ${label}`);
}

/** The controls change what the menu shows. */
const redrawing =
  (work: Action): Action =>
  async (call) => {
    await work(call);
    tellConnectChange();
  };

export function startDeviceMenu(): void {
  addTopBarButton(button, { place: 45, priority: 1 });
  unfoldFrom(button, menu, () => {
    connect.menuOpen = true;
    echos().message = '';
    askDevices();
    askEchos();
    renderConnectUi();
  });
  menu.addEventListener('toggle', ({ newState }) => {
    connect.menuOpen = newState === 'open';
  });
  handleActions(menu, {
    here: closing(playHere),
    device: closing(({ index }) => {
      const device = shown[index];
      if (device) transferTo(device);
    }),
    echo: closing(({ index }) => {
      const echo = listedEchos()[index];
      if (echo) transferTo(deviceOf(echo));
    }),
    amazon: amazonConnect,
    handover: (call) => once(call, handOver),
    level: ({ index }) => setEchoLevel(index),
    leave: closing(disconnect),
    previous: () => void playPrevInQueue(),
    next: () => void page.playNextInQueue(),
    toggle: redrawing(togglePlay),
    preset: redrawing(({ index }) => choosePreset(index)),
    volume: ({ element }) => void API.setVolume((element as HTMLInputElement).valueAsNumber),
  });
  addLines(() => {
    toggleMenu(true);
    // The keyboard finds the way into the menu only from its own button, which may be hidden.
    menu.querySelector('button')?.focus();
  });
  onConnectChange(renderConnectUi);
}
