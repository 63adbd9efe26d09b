/** The strip of light that all lamps share: 30 points of red, green and blue, of which each lamp shows its part. */
import { clamp } from '../../../shared/clamp';
import type { LightColor, LightSettings, LightShow, MusicState, RgbSettings } from '../../facades/lights';
import { colorAt, mixColors, scaled, WHITE } from '../light-core/light-colors';
import { approach, mix } from '../light-core/show-math';
import { FlashWatch, levelsOfColor, SLOW_PERIOD } from '../light-core/stage/eye-care';
import { aroundPalette, effectOf, type Moment, type Shown } from './strip-effects';

export const POINTS = 30;
const BLACK: LightColor = [0, 0, 0];
/** How bright the strip is by itself while the music is calm, grooves and peaks. */
const LIGHTS = [0.35, 0.55, 0.7];
/** What of the light show has no colours of its own. */
const COLORLESS = ['fog', 'laser', 'strobe'];

export interface StripScene {
  settings: Pick<RgbSettings, 'fx' | 'bass' | 'idle'>;
  /** Whether the user allows strobe effects. */
  strobe: boolean;
  music: MusicState;
  palette: readonly LightColor[];
  heads: readonly LightColor[];
}

/** What the light show's heads show, from left to right. */
export function headColors({ on, show, fixtures }: LightSettings, heads: LightShow['heads']): LightColor[] {
  if (!on || !show) return [];
  return fixtures
    .filter(({ off, k }) => !off && !COLORLESS.includes(k))
    .toSorted((one, other) => one.pos.x - other.pos.x)
    .flatMap(({ id }) => heads.get(id) ?? [])
    .map(({ r, g, b, dim }) => scaled([r, g, b], dim));
}

export interface LightStrip {
  readonly px: Float32Array;
  /** Times are seconds. */
  paint(scene: StripScene, time: number, dt: number): void;
}

/** At a point, or half-way to the next. */
function levelsAt(px: Float32Array, place: number): number[] {
  const [from, to] = [3 * Math.floor(place), 3 * Math.ceil(place)];
  const value = (channel: number) => ((px[from + channel] ?? 0) + (px[to + channel] ?? 0)) / 2;
  return levelsOfColor(value(0), value(1), value(2));
}

/** All points together: some lamps show only their mean. */
function meanLevels(px: Float32Array): number[] {
  const mean = (channel: number) => {
    let sum = 0;
    for (let at = channel; at < px.length; at += 3) sum += px[at] ?? 0;
    return sum / POINTS;
  };
  return levelsOfColor(mean(0), mean(1), mean(2));
}

/** Some lamps are told their colour only eight times a second. */
const REST = { period: SLOW_PERIOD };

/** A light between two points flashes with each of them, so it is watched as well. */
const PLACES = 2 * POINTS - 1;

/**
 * Holds the strip back where a light would flash more often than eyes bear without harm. All of it waits then: were
 * neighbours to go on in turn, lamps that mix them would flash all the more.
 */
function createStripCare(px: Float32Array): (now: number) => void {
  const watches = Array.from({ length: PLACES + 1 }, () => new FlashWatch());
  const shown = px.slice();
  const levels = () => watches.map((_, i) => (i < PLACES ? levelsAt(px, i / 2) : meanLevels(px)));
  return (now) => {
    let lights = levels();
    const answers = watches.map((watch, i) => watch.allows(lights[i] ?? [], now, REST));
    if (answers.includes(false)) {
      for (const [at, value] of shown.entries()) px[at] = Math.min(px[at] ?? 0, value);
      lights = levels();
    }
    for (const [i, watch] of watches.entries()) watch.follow(lights[i] ?? [], now);
    shown.set(px);
  };
}

export function createStrip(): LightStrip {
  const px = new Float32Array(3 * POINTS);
  const spareEyes = createStripCare(px);
  let barColor = BLACK;
  let ownLight = 0.3;

  /** Moves each point towards its colour by a share of the way. */
  function move(share: number, colorOf: (index: number) => LightColor): void {
    for (let index = 0; index < POINTS; index++) {
      const color = colorOf(index);
      for (const [channel, value] of color.entries()) {
        const at = 3 * index + channel;
        px[at] = mix(px[at] ?? 0, value, share);
      }
    }
  }

  function momentOf({ settings, music, palette, heads }: StripScene, dt: number): Moment {
    const { beatNo, phase, kick, kickS, level } = music;
    const { bass } = settings;
    const bar = Math.floor(beatNo / 4);
    ownLight = approach(ownLight, LIGHTS[level] ?? 0.5, 0.05, dt);
    barColor = mixColors(barColor, colorAt(palette, bar), 1 - 0.002 ** dt);
    const light = clamp(ownLight * (1 - 0.6 * bass) + kick * bass * (0.6 + 0.4 * kickS));
    return { music, palette, heads, bass, kick, beats: beatNo + phase, bar, barColor, light };
  }

  /** Drops whiten everything. */
  function whiten([color, light]: Shown, drop: number): LightColor {
    const white = drop > 0.55 ? (drop - 0.55) * 2 : 0;
    return scaled(mixColors(color, WHITE, white), Math.max(light, white));
  }

  return {
    px,
    paint(scene, time, dt) {
      const { settings, music, palette, strobe } = scene;
      if (music.playing) {
        const moment = momentOf(scene, dt);
        const effect = effectOf(settings.fx);
        move(1, (index) => whiten(effect.at(index / (POINTS - 1), moment), music.drop));
      } else {
        const glow = (index: number) => aroundPalette(palette, time / 20 + (0.25 * index) / POINTS);
        move(0.05, (index) => (settings.idle === 'off' ? BLACK : scaled(glow(index), 0.3)));
      }
      if (!strobe) spareEyes(time);
    },
  };
}

/** Fills `out` with the colours of so many lights, as bytes; a single one shows the mean. */
export function sampleStrip(px: Float32Array, count: number, bright: number, out: Uint8Array): Uint8Array {
  const byte = (value: number) => clamp(value * bright * 255, 0, 255);
  for (let channel = 0; channel < 3; channel++) {
    const value = (point: number) => px[3 * point + channel] ?? 0;
    if (count <= 1) {
      let sum = 0;
      for (let point = 0; point < POINTS; point++) sum += value(point);
      out[channel] = byte(sum / POINTS);
      continue;
    }
    for (let led = 0; led < count; led++) {
      const at = (led * (POINTS - 1)) / (count - 1);
      const point = Math.floor(at);
      const next = Math.min(POINTS - 1, point + 1);
      out[3 * led + channel] = byte(mix(value(point), value(next), at - point));
    }
  }
  return out;
}
