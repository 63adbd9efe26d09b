/** The PC lighting's page in the settings. */
import './pc-lights-page.css';
import { assign } from '../../../shared/assign';
import { clamp } from '../../../shared/clamp';
import { isIpAddress } from '../../core/ip-address';
import { isSeen } from '../../core/seen';
import { t, tf } from '../../core/text';
import type { PcLights } from '../../facades/lights';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn } from '../../frame/settings/shown-section';
import { type Action, handleActions, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { append, html, prepend, render } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import { activeScene } from '../light-core/palettes';
import { on } from '../light-show/light-events';
import { rig, save as saveShow } from '../light-show/show-rig';
import { forgetGovee } from './lamp-colors';
import { closeOrgb, connectOrgb, onStatusChange, status } from './openrgb-status';
import { goveeRows, orgbRows, orgbStatus, pcLightsPage, wledRows } from './pc-lights-views';
import { HOST, MOST_LEDS, PORT, save, settings } from './rgb-settings';
import { drawStrip } from './strip-preview';

const KEY = 'rgb';
const ICON =
  '<rect x="3" y="4.5" width="18" height="12" rx="2.5"/><path d="M12 16.5V20M8.5 20h7"/><path stroke-width="2.250" d="M8 10.5v.01M12 10.5v.01M16 10.5v.01"/>';
const USUAL_LEDS = 60;

const isShown = () => isSectionOn(KEY);
const textIn = (element: HTMLElement) => (element as HTMLInputElement).value.trim();
const isChecked = (element: HTMLElement) => (element as HTMLInputElement).checked;
const field = (id: string) => byId(id, HTMLInputElement);

/** The devices of a connection that is coming back keep their places. */
let known: PcLights['state']['devices'] = [];

/** Draws what changes without the user, who may be typing in the rest. */
function update(): void {
  const { orgb, devices } = status;
  if (orgb === 'ok' || orgb === 'off') known = devices;
  if (!isShown()) return;
  byId('rgRest').inert = !settings.on;
  byId('rgOrgbBox').hidden = !settings.orgb.on;
  redraw(byId('rgStatus'), orgbStatus(status));
  byId('rgDevices').classList.toggle('rg-away', orgb !== 'ok');
  redrawParts(byId('rgDevices'), () => orgbRows(known, settings.orgb));
  redrawParts(byId('rgGovee'), () => goveeRows(settings.govee));
  redrawParts(byId('rgWled'), () => wledRows(settings.wled));
}

export function drawPreview(sample: PcLights['sample']): void {
  if (isShown() && isSeen()) drawStrip(byId('rgStrip', HTMLCanvasElement), sample);
}

/** An action that changes a setting. */
const setting =
  (change: (element: HTMLElement, index: number) => void): Action =>
  ({ element, index }) => {
    change(element, index);
    save();
  };

/** As `setting`, for a slider with its number beside it. */
const sliding = (key: 'bright' | 'bass'): Action =>
  setting((element) => {
    const value = textIn(element);
    settings[key] = Number(value) / 100;
    if (element.nextElementSibling) element.nextElementSibling.textContent = value;
  });

/** Adds a lamp whose address is right and new, and says whether it was. */
function add<Lamp extends { ip: string }>(lamps: Lamp[], lamp: Lamp): boolean {
  const isNew = isIpAddress(lamp.ip) && !lamps.some(({ ip }) => ip === lamp.ip);
  if (isNew) lamps.push(lamp);
  return isNew;
}

/** The action of a form that adds one. */
const adding =
  (addTyped: () => boolean): Action =>
  ({ event, element }) => {
    event.preventDefault();
    if (!addTyped()) return;
    (element as HTMLFormElement).reset();
    save();
    update();
  };

const removing =
  (lamps: () => unknown[]): Action =>
  (call) => {
    if (isSecondClick(call)) return;
    lamps().splice(call.index, 1);
    save();
    update();
  };

async function searchGovee(): Promise<void> {
  const say = (text: string) => {
    byId('rgGvMsg').textContent = text;
  };
  const bridge = window.DesktopBridge;
  if (!bridge) return say(t('Geht nur in der Windows-App'));
  say(t('Suche …'));
  const found = await bridge.rgbGoveeScan().catch(() => []);
  for (const { ip, sku } of found) add(settings.govee, { ip, sku });
  save();
  update();
  say(
    found.length > 0
      ? tf('{0} gefunden', found.length)
      : t('Nichts gefunden – ist die LAN-Steuerung in der Govee-App eingeschaltet?'),
  );
}

/** The lamps take their colours from the light show. */
function choosePalette(chosen: string): void {
  const { settings: show, music } = rig;
  show.artColors = chosen === 'art';
  if (chosen !== 'art') show.palette = chosen;
  // Those of the music's genre would win over what was chosen.
  show.sceneColors = false;
  music.track = '';
  saveShow();
}

/** Returns the function that draws the page anew. */
export function startPcLightsPage({
  sample,
  setEnabled,
}: Pick<PcLights, 'sample' | 'setEnabled'>): () => void {
  const section = addSection(
    {
      key: KEY,
      title: 'PC-Beleuchtung (RGB)',
      sub: 'PC, Govee, WLED – leuchten zur Musik',
      color: '#B45CFF',
      icon: ICON,
    },
    'licht',
  );
  append(section, html`<div id="rgBox"></div>`);

  handleActions(byId('rgBox'), {
    rgOn({ element }) {
      setEnabled(isChecked(element));
      update();
    },
    effect: ({ argument }) => {
      settings.fx = argument;
      save();
    },
    rgBright: sliding('bright'),
    rgBass: sliding('bass'),
    rgPal: ({ element }) => choosePalette(textIn(element)),
    rgIdle: setting((element) => {
      settings.idle = textIn(element) === 'off' ? 'off' : 'glow';
    }),

    rgOrgb: setting((element) => {
      settings.orgb.on = isChecked(element);
      if (settings.orgb.on) void connectOrgb();
      else closeOrgb();
    }),
    rgHost: setting((element) => {
      settings.orgb.host = textIn(element) || HOST;
      field('rgHost').value = settings.orgb.host;
    }),
    rgPort: setting((element) => {
      settings.orgb.port = clamp(Number.parseInt(textIn(element), 10) || PORT, 1, 65_535);
      field('rgPort').value = String(settings.orgb.port);
    }),
    rgConn({ event }) {
      event.preventDefault();
      void connectOrgb();
    },
    device: setting((element, index) => {
      const { orgb } = settings;
      const name = known[index]?.name ?? '';
      orgb.off = orgb.off.filter((other) => other !== name);
      if (!isChecked(element)) orgb.off.push(name);
      // Others may have the same name, as memory modules do.
      update();
    }),

    'govee-scan': () => void searchGovee(),
    'govee-add': adding(() => add(settings.govee, { ip: textIn(field('rgGvIp')), sku: '' })),
    'govee-remove': removing(() => settings.govee),
    govee: setting((element, index) => {
      assign(settings.govee[index] ?? {}, { off: !isChecked(element) });
      forgetGovee();
    }),

    'wled-add': adding(() => {
      const leds = clamp(Number.parseInt(textIn(field('rgWlN')), 10) || USUAL_LEDS, 1, MOST_LEDS);
      return add(settings.wled, { ip: textIn(field('rgWlIp')), leds });
    }),
    'wled-remove': removing(() => settings.wled),
    wled: setting((element, index) => {
      assign(settings.wled[index] ?? {}, { off: !isChecked(element) });
    }),
  });

  /** While a genre's colours rule, the closed choice names them, and none of its entries is taken: so each can be chosen. */
  function showPalette(): void {
    if (!isShown()) return;
    const { sceneColors, artColors, palette } = rig.settings;
    const scene = sceneColors === false ? null : activeScene(rig);
    const text = scene ? tf('Vom Genre ({0})', t(scene.n)) : '';
    const chosen = scene ? '' : artColors ? 'art' : palette;
    const choice = byId('rgPal', HTMLSelectElement);
    const face = choice.querySelector('button');
    if (choice.value === chosen && (face?.textContent ?? '') === text) return;
    face?.remove();
    if (text) prepend(choice, html`<button type="button">${text}</button>`);
    choice.value = chosen;
  }

  function draw(): void {
    render(byId('rgBox'), pcLightsPage(settings));
    showPalette();
    update();
    drawPreview(sample);
  }
  section.addEventListener('shown', draw);
  on('frame', showPalette);
  on('change', showPalette);
  onStatusChange(update);
  return draw;
}
