/** Sends the strip's colours: to OpenRGB and WLED for each light, to Govee's lamps one for all of theirs. */
import { clamp } from '../../../shared/clamp';
import type { RgbSettings } from '../../facades/lights';
import { status } from './openrgb-status';
import { MOST_LEDS, settings } from './rgb-settings';

const GOVEE_PORT = 4003;
const WLED_PORT = 21_324;
/** In milliseconds. Govee's lamps take only a few commands a second. */
const GOVEE_PACE = 125;
/** By so much colours may come early, so that steps aren't missed by a hair. */
const EARLY = 4;
const USUAL_RATE = 25;
/** In front of the colours: how they are written, and after how many seconds without any the strip is its own again. */
const WLED_HEAD = [2, 2];

/** Fills `out` with the colours of so many lights. */
type Sample = (count: number, out: Uint8Array) => Uint8Array;

const buffers = new Map<number, Uint8Array>();
let lastLeds = Number.NEGATIVE_INFINITY;
let lastGovee = Number.NEGATIVE_INFINITY;
/** What each lamp was told last; a new one is switched on first. */
const told = new Map<RgbSettings['govee'][number], string>();

/** Has all lamps of Govee's switched on anew with their next colour. */
export const forgetGovee = (): void => told.clear();

function bufferFor(count: number): Uint8Array {
  const buffer = buffers.get(count) ?? new Uint8Array(3 * count);
  buffers.set(count, buffer);
  return buffer;
}

function sendLeds(sample: Sample): void {
  const bridge = window.DesktopBridge;
  const { orgb, wled } = settings;
  if (orgb.on && status.orgb === 'ok') {
    for (const { idx, name, leds } of status.devices) {
      if (leds > 0 && !orgb.off.includes(name))
        bridge?.rgbOrgbLeds({ idx, rgb: sample(leds, bufferFor(leds)) });
    }
  }
  for (const { ip, leds, off } of wled) {
    if (off) continue;
    const count = clamp(Math.trunc(leds) || 0, 1, MOST_LEDS);
    const data = new Uint8Array(WLED_HEAD.length + 3 * count);
    data.set(WLED_HEAD);
    sample(count, data.subarray(WLED_HEAD.length));
    bridge?.rgbUdp({ host: ip, port: WLED_PORT, data });
  }
  status.sent++;
}

function sendGovee(sample: Sample): void {
  const [r = 0, g = 0, b = 0] = sample(1, bufferFor(1));
  const color = `${r},${g},${b}`;
  for (const lamp of settings.govee) {
    if (lamp.off || told.get(lamp) === color) continue;
    const tell = (cmd: string, data: object) =>
      window.DesktopBridge?.rgbUdp({
        host: lamp.ip,
        port: GOVEE_PORT,
        data: JSON.stringify({ msg: { cmd, data } }),
      });
    if (!told.has(lamp)) {
      tell('turn', { value: 1 });
      tell('brightness', { value: 100 });
    }
    told.set(lamp, color);
    tell('colorwc', { color: { r, g, b }, colorTemInKelvin: 0 });
  }
}

/** For each step: sends what is due. `now` is in milliseconds. */
export function sendColors(sample: Sample, now: number): void {
  if (now - lastLeds >= 1000 / (settings.rate || USUAL_RATE) - EARLY) {
    lastLeds = now;
    sendLeds(sample);
  }
  if (now - lastGovee < GOVEE_PACE) return;
  lastGovee = now;
  sendGovee(sample);
}
