import { expect, it, test } from 'vitest';
import { LampFlashes } from '../../../../dev/light-charts/flashes';
import { scoreOf } from '../../../../dev/light-charts/score';
import { STEP, smallRig } from '../../../../dev/light-charts/whole-show';
import { songs } from '../../../../dev/server/music/catalogue';
import type {
  Fixture,
  FixtureKind,
  HeadState,
  LightColor,
  LightSettings,
  MusicState,
} from '../../facades/lights';
import { analyse } from '../light-core/hearing/analyse';
import { paletteOf } from '../light-core/palettes';
import { newHeadState, newRig } from '../light-core/rig';
import { createStrip, headColors, POINTS, type StripScene, sampleStrip } from './light-strip';
import { EFFECTS } from './strip-effects';

const [RED, GREEN, BLUE]: readonly LightColor[] = [
  [1, 0, 0],
  [0, 1, 0],
  [0, 0, 1],
];
const palette = [RED, GREEN, BLUE] as LightColor[];
const { music: silence } = newRig({} as never);

interface Play {
  fx: string;
  heads?: LightColor[];
  bass?: number;
  music?: Partial<MusicState>;
}

/** The first, the middle and the last of so many lights, in percent. A long step lets everything arrive. */
function paint({ fx, heads = [], bass = 1, music }: Play): number[][] {
  const strip = createStrip();
  const settings: StripScene['settings'] = { fx, bass, idle: 'off' };
  strip.paint(
    { settings, strobe: false, music: { ...silence, playing: true, ...music }, palette, heads },
    0,
    10,
  );
  const bytes = sampleStrip(strip.px, 31, 1, new Uint8Array(93));
  return [0, 15, 30].map((led) =>
    [...bytes.subarray(3 * led, 3 * led + 3)].map((value) => Math.round(value / 2.55)),
  );
}

const all = (color: number[]) => [color, color, color];

test.each<[what: string, Play, number[][]]>([
  [
    'lets the bass pulse in the colour of the bar',
    { fx: 'pulse', music: { beatNo: 5, kick: 0.5, kickS: 1 } },
    all([0, 64, 0]),
  ],
  ['is lit without bass', { fx: 'pulse', bass: 0, music: { level: 2, beatNo: -1 } }, all([0, 0, 70])],
  ['takes the next colour with each hit', { fx: 'kick', music: { kickNo: 4, kick: 1 } }, all([0, 100, 0])],
  [
    'sends colours through',
    { fx: 'wave', bass: 0, music: { level: 2, beatNo: 0 } },
    [
      [70, 0, 0],
      [7, 63, 0],
      [0, 14, 56],
    ],
  ],
  [
    'shows a rainbow',
    { fx: 'rainbow', bass: 0, music: { level: 2, beatNo: 8 } },
    [
      [0, 70, 70],
      [70, 0, 63],
      [56, 70, 0],
    ],
  ],
  [
    'grows from the middle',
    { fx: 'meter', music: { kickRaw: 0.2 } },
    [
      [3, 0, 0],
      [97, 3, 0],
      [3, 0, 0],
    ],
  ],
  [
    'runs there',
    { fx: 'chase', music: { beatNo: 2 } },
    [
      [6, 0, 0],
      [6, 0, 0],
      [100, 0, 0],
    ],
  ],
  [
    'runs back',
    { fx: 'chase', music: { beatNo: 3, phase: 0.99 } },
    [
      [95, 0, 0],
      [6, 0, 0],
      [6, 0, 0],
    ],
  ],
  [
    'follows the light show',
    { fx: 'show', heads: [RED, GREEN, BLUE] as LightColor[] },
    [
      [100, 0, 0],
      [2, 96, 2],
      [0, 0, 100],
    ],
  ],
  ['pulses without a light show', { fx: 'show', music: { kick: 1, kickS: 1 } }, all([100, 0, 0])],
  ['whitens at a drop', { fx: 'pulse', music: { drop: 1 } }, all([90, 81, 81])],
])('%s', (_, play, expected) => {
  expect(paint(play)).toEqual(expected);
});

it('glows or fades slowly while the music pauses', () => {
  const { px, paint } = createStrip();
  px.fill(1);
  const pause = (idle: 'glow' | 'off', time: number) =>
    paint(
      { settings: { fx: 'pulse', bass: 1, idle }, strobe: false, music: silence, palette, heads: [] },
      time,
      0.025,
    );
  pause('off', 0);
  expect(px[0]).toBeCloseTo(0.95);
  for (let step = 0; step < 300; step++) pause('glow', 20);
  expect([px[0], px[1], px[2]].map((value) => value?.toFixed(2))).toEqual(['0.30', '0.00', '0.00']);
});

it('takes the colours of the running show from left to right', () => {
  const lamp = (id: string, k: FixtureKind, x: number, off = false) =>
    ({ id, k, off, pos: { x, y: 0, z: 0 } }) as Fixture;
  const fixtures = [
    lamp('b', 'par', 2),
    lamp('fog', 'fog', 0),
    lamp('a', 'mh', -2),
    lamp('c', 'par', 0, true),
  ];
  const head = (state: Partial<HeadState>) => ({ ...newHeadState(), ...state });
  const heads = new Map([
    ['a', [head({ r: 1, dim: 0.5 }), head({ g: 1, dim: 1 })]],
    ...['b', 'c', 'fog'].map((id) => [id, [head({ b: 1, dim: 1 })]] as const),
  ] as [string, HeadState[]][]);
  const colors = (show: boolean) => headColors({ on: true, show, fixtures } as LightSettings, heads);
  expect(colors(true)).toEqual([[0.5, 0, 0], GREEN, BLUE]);
  expect(colors(false)).toEqual([]);
});

it('spreads its points over any number of lights', () => {
  const px = new Float32Array(3 * POINTS);
  for (let point = 0; point < POINTS; point++) px[3 * point] = point / 10;
  const reds = (count: number, bright = 100 / 255) =>
    [...sampleStrip(px, count, bright, new Uint8Array(3 * count))].filter((_, index) => index % 3 === 0);
  expect(reds(1)).toEqual([145]);
  expect(reds(2)).toEqual([0, 255]);
  expect(reds(59).slice(0, 6)).toEqual([0, 5, 10, 15, 20, 25]);
  expect(reds(2, 0.05)).toEqual([0, 36]);
});

const LEDS = 60;

/** How often a strip flashes within a second at most, all through the practice songs: each of its LEDs, and their mean. */
function flashesOf(effects: readonly string[], strobe: boolean, played = songs): Record<string, number> {
  const strips = effects.map((fx) => ({
    fx,
    strip: createStrip(),
    flashes: Array.from({ length: LEDS + 1 }, () => new LampFlashes()),
  }));
  const [leds, mean] = [new Uint8Array(3 * LEDS), new Uint8Array(3)];
  let now = 100;
  for (const song of played) {
    const { map, analysis, levels } = scoreOf(song);
    const rig = newRig({ settings: smallRig(), songMap: () => map, cues: () => [], emit: () => {} });
    // LEDs are told their colours with every second step.
    for (let step = 0; step < levels.length; step += 2) {
      now += 2 * STEP;
      const heard = { track: song.trackName, remote: '', playing: true, levels: levels[step] ?? null };
      analyse(rig, { ...heard, position: step * STEP, beatId: null, analysis }, now, 2 * STEP);
      const scene = { strobe, music: rig.music, palette: paletteOf(rig), heads: [] };
      for (const { fx, strip, flashes } of strips) {
        strip.paint({ ...scene, settings: { fx, bass: 0.8, idle: 'glow' } }, now, 2 * STEP);
        sampleStrip(strip.px, LEDS, 1, leds);
        sampleStrip(strip.px, 1, 1, mean);
        for (const [i, lamp] of flashes.entries()) {
          const [r = 0, g = 0, b = 0] = i < LEDS ? leds.subarray(3 * i) : mean;
          lamp.see([r / 255, g / 255, b / 255, 0], now);
        }
      }
    }
  }
  return Object.fromEntries(
    strips.map(({ fx, flashes }) => [fx, Math.max(...flashes.map(({ most }) => most))]),
  );
}

it('flashes no more than three times a second, unless the user allows it', { timeout: 120_000 }, () => {
  // With each song the effect that most have, and one of the others: all with all would take too long.
  const others = EFFECTS.map(({ key }) => key).filter((key) => key !== 'pulse');
  for (const [i, song] of songs.entries()) {
    const flashes = flashesOf(['pulse', others[i % others.length] ?? ''], false, [song]);
    expect(Object.entries(flashes).filter(([, most]) => most > 3)).toEqual([]);
  }
  expect(flashesOf(['pulse'], true, songs.slice(-1))['pulse']).toBeGreaterThan(3);
});
