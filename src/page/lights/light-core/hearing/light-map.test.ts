import { expect, it, test } from 'vitest';
import type { MixAnalysis, SectionType, SongMapRecord } from '../../../facades/dj';
import { inFeltTempo } from './felt-tempo';
import { lightMap } from './light-map';

/** From its first bar on: what the map takes a part for, and how loud it is. */
type Part = readonly [start: number, type: SectionType, loudness: number];

/** The kick is back eight bars before each drop, which the map takes for the drop's own after four. */
const SONG: readonly Part[] = [
  [0, 'intro', 0.3],
  [16, 'drop', 0.7],
  [32, 'break', 0.2],
  [36, 'build', 0.2],
  [40, 'main', 0.3],
  [44, 'drop', 0.4],
  [48, 'drop', 0.9],
  [64, 'break', 0.2],
  [72, 'main', 0.3],
  [76, 'drop', 0.4],
  [80, 'drop', 0.9],
];
const END = 96;
const BPM = 120;

function mapOf(parts: readonly Part[], off = 0): SongMapRecord {
  const ends = parts.map((_, i) => parts[i + 1]?.[0] ?? END);
  const text = (levelIn: (part: Part) => number) =>
    parts
      .map((part, i) => String.fromCharCode(255 * levelIn(part)).repeat(4 * ((ends[i] ?? 0) - part[0])))
      .join('');
  const none = text(() => 0);
  return {
    v: 2,
    name: 'Lied.mp3',
    at: 0,
    bpm: BPM,
    off,
    beats: 4 * END,
    shift: 0,
    gaps: [],
    cues: [],
    sections: parts.map(([s, type], i) => ({ s, e: ends[i] ?? 0, type, raw: false, en: 1 })),
    k: none,
    s: none,
    t: none,
    o: none,
    c: none,
    h: none,
    l: none,
    d: text(([, , loudness]) => loudness),
  };
}

const dropsIn = (map: SongMapRecord | null) =>
  map?.cues.flatMap(({ t, type }) => (type === 'drop' ? [t] : []));
const server = (dropStart: number) => ({ src: 'server', bpm: BPM, dropStart }) as MixAnalysis;

test.each([
  ['where the full loudness sets in after a break', 0, null, [96, 160]],
  ['where the server knows the first one', 0, server(100), [100, 160]],
  ['on the bars of the one that the server knows', 1.5, server(96), [96, 160]],
])('has drops begin %s', (_, off, analysis, drops) => {
  const map = mapOf(SONG, off);
  const before = structuredClone(map);
  expect(dropsIn(lightMap(map, analysis))).toEqual(drops);
  expect(map).toEqual(before);
});

it('finds a later drop in a song whose phrases begin a bar late, after a build-up that ends nearly as loud', () => {
  const map = mapOf([
    [0, 'intro', 0.3],
    [17, 'break', 0.2],
    [25, 'drop', 0.9],
    [41, 'break', 0.2],
    [49, 'main', 0.3],
    [55, 'main', 0.7],
    [57, 'drop', 0.9],
  ]);
  expect(dropsIn(lightMap(map, server(50)))).toEqual([50, 114]);
});

it('takes neither a groove nor what follows a soft beginning for a drop', () => {
  expect(
    dropsIn(
      lightMap(
        mapOf([
          [0, 'break', 0.2],
          [8, 'drop', 0.9],
          [24, 'outro', 0.3],
        ]),
        null,
      ),
    ),
  ).toEqual([]);
});

test.each([
  ['a ballad that is heard twice as fast', { bpm: 168, kicks: 1.5 }, 84],
  ['drum and bass that is heard half as fast', { bpm: 87, kicks: 2.4 }, 174],
  ['drum and bass', { bpm: 170, kicks: 2.1 }, 170],
  ['hip-hop', { bpm: 92, kicks: 1.5 }, 92],
  ['what the server knows', { bpm: 168, kicks: 1.5, src: 'server' }, 168],
])('feels the tempo of %s', (_, analysis, bpm) => {
  const facts = inFeltTempo(analysis as MixAnalysis);
  expect(facts?.bpm).toBe(bpm);
  const map = lightMap({ ...mapOf(SONG), bpm: analysis.bpm }, facts);
  expect([map?.bpm, map?.d.length]).toEqual([bpm, (4 * END * bpm) / analysis.bpm]);
  // The song is as long as before, and drops where it did.
  expect(dropsIn(map)?.[0]).toBeCloseTo((48 * 240) / analysis.bpm);
});
