/** Maps a song beat by beat. Needs nothing of the page, so that it runs in a worker just as well. */
import type { SongMapSection, SongMaps } from '../../facades/dj';
import { median, rounded } from '../analysis/measure/numbers';
import { barsOf } from './bars';
import { type Beat, hearBeats, isKick } from './beats';
import { hearFrames } from './frame-curves';
import { isCue } from './map-values';
import { findSections } from './sections';

export const MAP_VERSION = 2;

/** No music has more beats in a minute; more would only take endless time. */
const FASTEST = 1000;

/**
 * In seconds. Grids are a little inexact, so the first bar of a song that starts at once may seem to begin before the
 * sound. It counts all the same, or all the parts would lie a bar off the song's phrases.
 */
const INEXACT = 0.02;

export const buildMap: SongMaps['buildMap'] = (samples, rate, grid) => {
  if (!grid || !(grid.bpm > 40 && grid.bpm <= FASTEST)) return null;
  const curves = hearFrames(samples, rate);
  if (!curves) return null;

  const { bpm } = grid;
  const length = 60 / bpm;
  const bar = 4 * length;
  const withinBar = (time: number) => {
    const rest = ((time % bar) + bar) % bar;
    return bar - rest < INEXACT ? 0 : rest;
  };
  const hearFrom = (start: number) => hearBeats(curves, { start, length, duration: samples.length / rate });
  let start = withinBar(grid.off);
  let beats = hearFrom(start);
  const shift = findDownbeat(beats);
  if (shift > 0) {
    start = withinBar(start + shift * length);
    beats = hearFrom(start);
  }

  const off = rounded(start, 3);
  const sections = findSections(barsOf(beats));
  const gaps = sections.filter(hasKick).flatMap((section) => findGaps(section, beats));
  return {
    v: MAP_VERSION,
    bpm,
    off,
    beats: beats.length,
    shift,
    sections,
    gaps,
    cues: sections.flatMap(({ s, type }) => (isCue(type) ? [{ t: rounded(off + s * bar, 2), type }] : [])),
    k: toText(shownKicks(beats, sections, gaps)),
    s: toText(beats.map(({ sub }) => sub)),
    t: toText(beats.map(({ tail }) => tail)),
    o: toText(beats.map(({ offbeat }) => offbeat)),
    c: toText(beats.map(({ clap }) => clap)),
    h: toText(beats.map(({ hat }) => hat)),
    l: toText(beats.map(({ lead }) => lead)),
    d: toText(beats.map(({ loudness }) => loudness)),
  };
};

/** By how many beats the bars begin later than the grid says: kicks set in, and pause, with a new bar. */
function findDownbeat(beats: readonly Beat[]): number {
  const votes = [0, 0, 0, 0];
  const kicks = beats.map(isKick);
  for (const [i, kick] of kicks.entries()) {
    if (i < 2 || kicks[i - 1] !== kicks[i - 2] || kicks[i - 1] === kick) continue;
    votes[i % 4] = (votes[i % 4] ?? 0) + (kick ? 2 : 1);
  }
  const all = votes.reduce((sum, count) => sum + count);
  const most = Math.max(...votes);
  return all > 3 && most > 0.4 * all ? votes.indexOf(most) : 0;
}

const hasKick = ({ type }: SongMapSection): boolean => type !== 'break' && type !== 'build';

/** The beats of a section on which bass and loudness drop out. */
function findGaps({ s, e }: SongMapSection, beats: readonly Beat[]): number[] {
  const own = beats.slice(4 * s, 4 * e);
  const usualSub = median(own.map(({ sub }) => sub));
  const usualLoudness = median(own.map(({ loudness }) => loudness));
  return own.flatMap(({ sub, loudness }, i) =>
    sub < 0.45 * usualSub && loudness < 0.6 * usualLoudness ? [4 * s + i] : [],
  );
}

/** Where the song has a kick, each beat counts as one, however soft, unless it is a gap. */
function shownKicks(
  beats: readonly Beat[],
  sections: readonly SongMapSection[],
  gaps: readonly number[],
): number[] {
  const kicks = beats.map(({ kick }) => kick);
  for (const { s, e } of sections.filter(hasKick)) {
    for (let i = 4 * s; i < 4 * e; i++) kicks[i] = 0.55 + 0.45 * (kicks[i] ?? 0);
  }
  for (const gap of gaps) kicks[gap] = 0;
  return kicks;
}

/** A character for each value from 0 to 1. */
function toText(values: readonly number[]): string {
  return values.map((value) => String.fromCharCode(Math.round(255 * value))).join('');
}
