import { expect, it } from 'vitest';
import { type Moment, wholeShow } from '../../../../../dev/light-charts/whole-show';
import type { SectionType, SongMapRecord } from '../../../facades/dj';
import type { SoundLevels } from '../hearing-state';

const SONG: readonly (readonly [type: SectionType, bars: number])[] = [
  ['intro', 8],
  ['main', 16],
  ['break', 8],
  ['build', 8],
  ['drop', 16],
  ['outro', 8],
];
const ENERGY = { intro: 0.4, main: 0.7, break: 0.3, build: 0.5, drop: 1, outro: 0.4 };

/** A song with a kick on each beat, but for its break. */
function songAt(bpm: number): { map: SongMapRecord; levels: SoundLevels[] } {
  let bar = 0;
  const sections = SONG.map(([type, bars]) => {
    const s = bar;
    bar += bars;
    return { s, e: bar, type, raw: false, en: ENERGY[type] };
  });
  const text = (valueIn: (type: SectionType) => number) =>
    sections.map(({ s, e, type }) => String.fromCharCode(valueIn(type)).repeat(4 * (e - s))).join('');
  const low = text(() => 0);
  const map: SongMapRecord = {
    v: 2,
    name: 'Lied.mp3',
    at: 0,
    bpm,
    off: 0,
    beats: 4 * bar,
    shift: 0,
    sections,
    gaps: [],
    cues: [],
    k: text((type) => (type === 'break' ? 0 : 255)),
    o: text(() => 255),
    l: text(() => 128),
    s: low,
    t: low,
    c: low,
    h: low,
    d: low,
  };
  const steps = Math.floor((bar * 240) / bpm / 0.025);
  // What is heard of each kick comes a little late.
  const levels = Array.from({ length: steps }, (_, step): SoundLevels => {
    const isKick = (step * 0.025 - 0.08 + 60 / bpm) % (60 / bpm) < 0.025;
    return { bass: 0.5, mid: 0.4, high: 0.3, loud: 0.5, kick: isKick ? 0.6 : 0.05 };
  });
  return { map, levels };
}

const lightOf = ({ heads }: Moment) =>
  heads.reduce((sum, { dim, r, g, b }) => sum + (dim * (r + g + b)) / 3, 0) / heads.length;

it('gives each part of a song its light: calm breaks, and the brightest moment at the drop', {
  timeout: 120_000,
}, () => {
  const { map, levels } = songAt(128);
  const before = process.cpuUsage();
  const show = wholeShow(map, levels);
  // Two minutes of music. A machine that does much else takes several times as long as usual.
  expect(process.cpuUsage(before).user).toBeLessThan(12_000_000);

  const partOf = (type: SectionType) => show.filter(({ music }) => music.sec === type).slice(80);
  const drop = show.findIndex(({ music }) => music.sec === 'drop');
  const lights = show.map(lightOf);
  expect(lights[drop]).toBeGreaterThan(0.95);
  expect(Math.max(...lights.slice(0, drop))).toBeLessThan(0.9);
  expect(Math.max(...lights.slice(drop - 8, drop))).toBe(0);

  const strongest = (type: SectionType) => Math.max(...partOf(type).map(lightOf));
  expect(strongest('drop')).toBeGreaterThan(1.5 * strongest('main'));
  const changes = partOf('break').map((moment, i, all) =>
    Math.abs(lightOf(moment) - lightOf(all[i + 1] ?? moment)),
  );
  expect(Math.max(...changes)).toBeLessThan(0.03);

  const kicks = SONG.reduce((sum, [type, bars]) => sum + (type === 'break' ? 0 : 4 * bars), 0);
  expect(show.at(-1)?.music.kickNo).toBe(kicks);

  const programs = SONG.map(([type]) => partOf(type)[0]?.programs);
  expect(new Set(programs).size).toBe(SONG.length);
});
