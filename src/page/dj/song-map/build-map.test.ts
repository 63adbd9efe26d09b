import { expect, test } from 'vitest';
import type { BeatValue, SongMaps } from '../../facades/dj';
import { buildMap } from './build-map';

const RATE = 22_050;

/** What sounds in a bar, from 0 to 1. */
interface Sound {
  kick?: number;
  hat?: number;
  /** On the second and the fourth beat. */
  clap?: number;
  lead?: number;
  /** Snare hits in a beat. */
  roll?: number;
  /** The last beat is silent. */
  stops?: boolean;
}
type Part = readonly [bars: number, sound: Sound];

/** Noise that is the same each time. */
const noise = Float32Array.from({ length: RATE }, (_, i) => {
  const value = Math.sin(i * 12.9898) * 43758.5453;
  return 2 * (value - Math.floor(value)) - 1;
});
const noiseAt = (i: number) => noise[i % RATE] ?? 0;
const hissAt = (i: number) => noiseAt(i) - noiseAt(i + 1);

/** A song of these parts; `beats` says when each beat comes, in seconds. */
function play(beats: readonly number[], parts: readonly Part[]): Float32Array {
  const bars = parts.flatMap(([count, sound]) => Array<Sound>(count).fill(sound));
  const samples = new Float32Array(Math.ceil(((beats.at(-1) ?? 0) + 0.1) * RATE));
  for (const [beat, start] of beats.slice(0, -1).entries()) {
    const { kick = 0, hat = 0, clap = 0, lead = 0, roll = 0, stops = false } = bars[beat >> 2] ?? {};
    if (stops && beat % 4 === 3) continue;
    const length = (beats[beat + 1] ?? start) - start;
    const first = Math.ceil(start * RATE);
    const add = (volume: number, sound: (time: number, i: number) => number) => {
      if (volume === 0) return;
      for (let i = first; i < (start + length) * RATE; i++) {
        samples[i] = (samples[i] ?? 0) + volume * sound(i / RATE - start, i);
      }
    };
    const wave = (frequency: number, time: number) => Math.sin(2 * Math.PI * frequency * time);
    const hit = (time: number, every: number, decay: number) => Math.exp(-(time % every) / decay);
    add(0.6 * kick, (time) => hit(time, length, 0.08) * wave(55, time));
    add(0.08 * hat, (time, i) => hit(time + length / 2, length, 0.02) * hissAt(i));
    if (beat % 2 === 1) add(0.2 * clap, (time, i) => hit(time, length, 0.05) * noiseAt(i));
    add(0.1 * lead, (_, i) => wave(440, i / RATE) + wave(660, i / RATE) + wave(1100, i / RATE));
    if (roll > 0) add(0.15, (time, i) => hit(time, length / roll, 0.02) * hissAt(i));
  }
  return samples;
}

const steady = (bpm: number, start: number, bars: number) =>
  Array.from({ length: 4 * bars + 1 }, (_, beat) => start + (beat * 60) / bpm);
const summaryOf = (map: ReturnType<SongMaps['buildMap']>) =>
  map?.sections.map(({ type, s, e }) => `${type} ${s}-${e}`);

const soft = { kick: 0.8, hat: 0.4 };
const full = { kick: 1, hat: 1, clap: 1, lead: 1 };
const calm = { lead: 0.7 };
const song: readonly Part[] = [
  [8, soft],
  [15, full],
  [1, { ...full, stops: true }],
  [12, calm],
  [4, { ...calm, roll: 4 }],
  [16, full],
  [4, calm],
  [16, full],
  [8, soft],
];

test.each([
  { bpm: 72, early: 1 },
  { bpm: 128, early: 2 },
  { bpm: 174, early: 3 },
])('finds the parts of a song at $bpm beats per minute, from a grid $early beats early', ({ bpm, early }) => {
  const off = 0.4 - (early * 60) / bpm;
  const map = buildMap(play(steady(bpm, 0.4, 84), song), RATE, { bpm, off });
  expect(map).toMatchObject({ v: 2, bpm, off: 0.4, shift: early, beats: 84 * 4, gaps: [95] });
  expect(summaryOf(map)).toEqual([
    'intro 0-8',
    'drop 8-24',
    'break 24-36',
    'build 36-40',
    'drop 40-56',
    'build 56-60',
    'drop 60-76',
    'outro 76-84',
  ]);
  expect(map?.cues.map(({ type }) => type)).toEqual(['drop', 'break', 'build', 'drop', 'build', 'drop']);
  expect(map?.cues[0]?.t).toBeCloseTo(0.4 + (8 * 240) / bpm, 1);

  const valuesOf = (key: BeatValue, bar: number) =>
    [0, 1, 2, 3].map((i) => map?.[key].charCodeAt(4 * bar + i) ?? 0);
  expect(Math.min(...valuesOf('k', 12))).toBeGreaterThanOrEqual(140);
  expect(Math.max(...valuesOf('k', 30))).toBeLessThan(100);
  expect(valuesOf('k', 23)[3]).toBe(0);
  const [, clap = 0, between = 255] = valuesOf('c', 12);
  expect(clap).toBeGreaterThan(between + 50);
  expect(Math.min(...valuesOf('l', 30))).toBeGreaterThan(Math.max(...valuesOf('l', 4)) + 100);
});

test('counts the first bar of a song that starts at once, though its grid is a moment early', () => {
  const map = buildMap(play(steady(128, 0, 84), song), RATE, { bpm: 128, off: -0.01 });
  expect(map?.off).toBe(0);
  expect(map?.cues[0]).toEqual({ type: 'drop', t: 15 });
});

test('finds the breaks of a band whose tempo drifts', () => {
  const beats = steady(128, 0.4, 84).map((time, i) => time + 0.2 * (1 - Math.cos(i / 40)));
  const map = buildMap(play(beats, song), RATE, { bpm: 128, off: 0.4 });
  expect(summaryOf(map)).toEqual(expect.arrayContaining(['break 24-36', 'build 36-40', 'build 56-60']));
});

test.each<[string, (i: number) => number]>([
  ['silence', () => 0],
  ['speech', (i) => noiseAt(i) * Math.max(0, Math.sin(i / 3000) * Math.sin(i / 41000))],
])('takes %s for one long break', (_, sound) => {
  const map = buildMap(
    Float32Array.from({ length: 30 * RATE }, (_, i) => sound(i)),
    RATE,
    { bpm: 120, off: -0.2 },
  );
  expect(map).toMatchObject({ off: 1.8, beats: 56, gaps: [], cues: [{ t: 1.8, type: 'break' }] });
  expect(summaryOf(map)).toEqual(['break 0-14']);
});

test('a track ten times as long takes ten times as long, not more', () => {
  const stretch = play(steady(190, 0, 40), song);
  const timeFor = (seconds: number, beats: number): number => {
    const samples = new Float32Array(seconds * RATE);
    for (let i = 0; i < samples.length; i++) samples[i] = stretch[i % stretch.length] ?? 0;
    const before = process.cpuUsage();
    expect(buildMap(samples, RATE, { bpm: 190, off: 5 })?.beats).toBe(beats);
    return process.cpuUsage(before).user;
  };
  timeFor(60, 186);
  expect(timeFor(1200, 3796) / timeFor(120, 376)).toBeLessThan(20);
});

test.each([
  ['less than ten seconds', 10, { bpm: 120, off: 0 }],
  ['a missing grid', 20, null],
  ['a tempo of 40', 20, { bpm: 40, off: 0 }],
  ['a tempo that nothing has', 20, { bpm: 1e9, off: 0 }],
])('makes no map for %s', (_, seconds, grid) => {
  expect(buildMap(new Float32Array(seconds * RATE), RATE, grid)).toBeNull();
});
