/** Lights the PC and the room in time with the music. */
import { clamp } from '../../../shared/clamp';
import { whenLoaded } from '../../core/started';
import type { PcLights } from '../../facades/lights';
import { paletteOf } from '../light-core/palettes';
import { createDelayLine } from '../light-core/stage/delay-line';
import { needTick } from '../light-show/light-clock';
import { on } from '../light-show/light-events';
import { rig } from '../light-show/show-rig';
import { forgetGovee, sendColors } from './lamp-colors';
import { createStrip, headColors, sampleStrip } from './light-strip';
import { closeOrgb, connectOrgb, retryOrgb, status, watchOrgb } from './openrgb-status';
import { drawPreview, startPcLightsPage } from './pc-lights-page';
import { save, saveNow, settings } from './rgb-settings';

/** Who needs the analysis of the music. */
const NEED = 'rgb';
/** Seconds that a step may last. */
const [SHORTEST, LONGEST] = [0.001, 0.2];
/** Milliseconds after standby: Govee's lamps hear nothing until the network is back too. */
const WAKE_TIMES = [0, 5000, 15_000, 30_000];

const strip = createStrip();
const waiting = createDelayLine<Float32Array>();
/** What the lamps show. */
let shown = strip.px;
let before = 0;

const sample: PcLights['sample'] = (count, out) => sampleStrip(shown, count, settings.bright, out);

/** The strip whose time has come, where the lamps are to follow later. */
function due(now: number, delay: number): Float32Array {
  if (delay > 0) return waiting.next(strip.px.slice(), now, delay);
  waiting.clear();
  return strip.px;
}

function step(): void {
  if (!settings.on) return;
  const now = performance.now();
  const dt = clamp(before ? (now - before) / 1000 : 0, SHORTEST, LONGEST);
  before = now;
  const { music, settings: show } = rig;
  const heads = settings.fx === 'show' ? headColors(show, rig.heads) : [];
  strip.paint({ settings, strobe: show.strobe, music, palette: paletteOf(rig), heads }, now / 1000, dt);
  shown = due(now / 1000, Math.trunc(show.outDelay) / 1000);
  sendColors(sample, now);
  retryOrgb();
  drawPreview(sample);
}

function run(): void {
  needTick(NEED, settings.on);
  if (settings.on && settings.orgb.on) void connectOrgb();
}

function wake(): void {
  if (!settings.on) return;
  for (const time of WAKE_TIMES) setTimeout(forgetGovee, time);
  // Devices may have gone back to effects of their own.
  if (settings.orgb.on) void connectOrgb();
}

export function startPcLights(): void {
  const setEnabled: PcLights['setEnabled'] = (on) => {
    settings.on = on;
    save();
    forgetGovee();
    run();
    if (!on) closeOrgb();
  };
  const facade = {
    cfg: settings,
    save,
    setEnabled,
    state: status,
    px: strip.px,
    sample,
    orgbConnect: connectOrgb,
  };
  window.KavoronRgb = { ...facade, _draw: startPcLightsPage(facade) };
  on('frame', step);
  watchOrgb();
  window.DesktopBridge?.onWake(wake);
  window.addEventListener('pagehide', saveNow);
  // The first picture doesn't need it.
  whenLoaded(run);
}
