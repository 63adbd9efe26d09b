import { beforeEach, expect, it } from 'vitest';
import { smallRig } from '../../../../../dev/light-charts/whole-show';
import type { MixAnalysis, SongMapRecord } from '../../../facades/dj';
import { type Heard, OUTSIDE } from '../hearing-state';
import { type LightRig, newRig } from '../rig';
import { analyse } from './analyse';

const STEP = 0.025;
const LOUD = { bass: 0.7, mid: 0.5, high: 0.4, loud: 0.7, kick: 0.1 };
const SOFT = { bass: 0.1, mid: 0.2, high: 0.1, loud: 0.2, kick: 0 };
const QUIET = { bass: 0, mid: 0, high: 0, loud: 0, kick: 0 };

let rig: LightRig;
let now: number;
let drops: number;

beforeEach(() => {
  drops = 0;
  now = 100;
  const emit = (event: unknown, ..._: unknown[]) => {
    if (event === 'drop') drops += 1;
  };
  rig = newRig({ settings: smallRig(), songMap: () => null, cues: () => [], emit });
});

/** Listens for so many seconds; `at` says what there is to hear. */
function listen(seconds: number, at: (time: number) => Partial<Heard>): void {
  const start = now;
  for (; now < start + seconds; now += STEP) {
    const heard = { track: 'Lied.mp3', remote: '', playing: true, position: now - start, levels: LOUD };
    analyse(rig, { ...heard, beatId: null, analysis: null, ...at(now - start) }, now, STEP);
  }
}

/** Another program's music, with a kick every half second. */
const outside = (time: number) => ({
  track: OUTSIDE,
  levels: { ...LOUD, kick: time % 0.5 < STEP ? 0.6 : 0.05 },
});

it('finds the beat of sound from outside by its kicks, and its end by the silence', () => {
  listen(20, outside);
  expect(rig.music.bpm).toBeCloseTo(120, -1);
  expect(rig.music.kickNo).toBeGreaterThan(35);
  expect(rig.music.genre).toBe('house');
  listen(2, () => ({ track: OUTSIDE, levels: QUIET }));
  expect(rig.music.playing).toBe(true);
  listen(1, () => ({ track: OUTSIDE, levels: QUIET }));
  expect(rig.music.playing).toBe(false);
});

it('rises to a peak soon, with a drop, and calms down once the music has been soft for a while', () => {
  const levels: number[] = [];
  listen(4, () => ({ levels: SOFT }));
  levels.push(rig.music.level);
  listen(1, () => ({}));
  levels.push(rig.music.level);
  listen(1.5, () => ({ levels: SOFT }));
  levels.push(rig.music.level);
  listen(2, () => ({ levels: SOFT }));
  expect([...levels, rig.music.level]).toEqual([1, 2, 2, 0]);
  listen(2, () => ({}));
  // So soon after the last one it is no drop.
  expect([rig.music.level, drops]).toEqual([2, 1]);
});

it('stays calm all through a break, whose chords have some bass as well', () => {
  const full = { ...LOUD, bass: 0.95 };
  listen(10, () => ({ levels: full }));
  listen(3, () => ({ levels: { ...full, bass: 0.65 } }));
  for (let second = 0; second < 20; second++) {
    expect(rig.music.level).toBe(0);
    listen(1, () => ({ levels: { ...full, bass: 0.65 } }));
  }
  listen(1, () => ({ levels: full }));
  expect(rig.music.level).toBe(2);
});

it('waits for the analysed drop, builds up to it, and keeps to the grid before the first bar', () => {
  const analysis = { bpm: 120, confidence: 1, beatOffset: 2.1, dropStart: 10, style: 'edm' } as MixAnalysis;
  listen(1, () => ({ analysis }));
  expect(rig.music).toMatchObject({ grid: true, beatNo: -3, bpm: 120 });
  listen(9.9, (time) => ({ analysis, position: time }));
  expect([rig.music.level, drops]).toEqual([1, 0]);
  expect(rig.music.build).toBeGreaterThan(0.7);
  listen(0.2, (time) => ({ analysis, position: time + 9.9 }));
  expect([rig.music.level, rig.music.build, drops]).toEqual([2, 0, 1]);
});

it('follows a map that comes in the middle of a drop, without another one', () => {
  listen(5, () => ({ levels: SOFT }));
  const sections = [
    { s: 0, e: 8, type: 'drop' },
    { s: 8, e: 9, type: 'break' },
    { s: 9, e: 20, type: 'drop' },
  ];
  const map = {
    bpm: 120,
    off: 0,
    sections,
    gaps: [],
    k: '',
    t: '',
    o: '',
    h: '',
    l: '',
  } as unknown as SongMapRecord;
  rig.songMap = () => map;
  listen(1, (time) => ({ position: 5 + time }));
  expect([rig.music.sec, rig.music.level, drops]).toEqual(['drop', 2, 0]);
  listen(4, (time) => ({ position: 15 + time }));
  expect([rig.music.sec, drops]).toEqual(['drop', 1]);
  // A pause calms the lights only for as long as it lasts.
  listen(3, () => ({ position: 19, playing: false, levels: null }));
  expect(rig.music.level).toBe(0);
  listen(0.1, (time) => ({ position: 19 + time }));
  expect([rig.music.level, drops]).toEqual([2, 1]);
});

it('demonstrates itself in silence', () => {
  rig.manual.demo = true;
  const seen = new Set<number>();
  for (let i = 0; i < 30; i++) {
    listen(1, () => ({ playing: false, levels: null }));
    seen.add(rig.music.level);
  }
  expect([...seen, drops]).toEqual([0, 1, 2, 1]);
  listen(0.1, () => ({}));
  expect(rig.music.track).toBe('Lied.mp3');
});
