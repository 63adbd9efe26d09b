/**
 * Reads a song map for the lights: in the tempo that people feel, and with its drops where the music really drops. The map
 * itself stays as it is, for mixes rely on it.
 */
import { assign } from '../../../../shared/assign';
import { median } from '../../../dj/analysis/measure/numbers';
import { isCue, valueAt } from '../../../dj/song-map/map-values';
import type { BeatValue, SectionType, SongMapRecord, SongMapSection } from '../../../facades/dj';
import type { TrackFacts } from '../rig';
import { wrap } from '../show-math';

interface Bar {
  type: SectionType;
  raw: boolean;
  en: number;
  loudness: number;
}

/** What leads to a drop is softer than this share of it, even if its kick is back already. */
const SOFT = 0.7;
/** In bars: how long a map may take a build-up with a kick for the drop, and the longest build-up. */
const MISTAKEN = 8;
const LONGEST_BUILD = 16;

const isCalm = ({ type }: Bar): boolean => type === 'break' || type === 'build';

/** A map with other beats: each text has a character for each of them. */
function withBeats(map: SongMapRecord, change: (text: string) => string): SongMapRecord {
  const keys: readonly BeatValue[] = ['k', 's', 't', 'o', 'c', 'h', 'l', 'd'];
  return { ...map, ...Object.fromEntries(keys.map((key) => [key, change(map[key])])) };
}

/** The sections with their bars counted anew. */
const withBars = (sections: readonly SongMapSection[], barOf: (bar: number) => number): SongMapSection[] =>
  sections.map((section) => ({ ...section, s: barOf(section.s), e: barOf(section.e) }));

/** Leaves the first beats out, so that the bars begin that much later. */
function beginLater(map: SongMapRecord, beats: number): SongMapRecord {
  if (beats === 0) return map;
  const barOf = (bar: number) => Math.max(0, Math.round(bar - beats / 4));
  return {
    ...withBeats(map, (text) => text.slice(beats)),
    off: map.off + (beats * 60) / map.bpm,
    beats: map.beats - beats,
    sections: withBars(map.sections, barOf),
    gaps: map.gaps.filter((gap) => gap >= beats).map((gap) => gap - beats),
  };
}

/** The map in double or half its tempo. */
function inTempo(map: SongMapRecord, bpm: number): SongMapRecord {
  const factor = 2 ** Math.round(Math.log2(bpm / map.bpm));
  if (factor !== 2 && factor !== 0.5) return map;
  // Two bars become one: most parts of the song begin with the first of them.
  const odd = map.sections.filter(({ s }) => s % 2 === 1).length;
  const from = factor < 1 && odd > map.sections.length / 2 ? beginLater(map, 4) : map;
  const barOf = (bar: number) => Math.round(bar * factor);
  return {
    ...withBeats(from, (text) => (factor < 1 ? text.replace(/(.)./gs, '$1') : text.replace(/./gs, '$&$&'))),
    bpm: from.bpm * factor,
    beats: Math.floor(from.beats * factor),
    sections: withBars(from.sections, barOf),
    gaps: from.gaps.flatMap((gap) =>
      factor < 1 ? (gap % 2 === 0 ? [gap / 2] : []) : [2 * gap, 2 * gap + 1],
    ),
  };
}

function barsOf(map: SongMapRecord): Bar[] {
  const loudness = (bar: number) =>
    [0, 1, 2, 3].reduce((sum, beat) => sum + valueAt(map, 'd', 4 * bar + beat) / 4, 0);
  return map.sections.flatMap(({ s, e, type, raw, en }) =>
    Array.from({ length: e - s }, (_, i) => ({ type, raw, en, loudness: loudness(s + i) })),
  );
}

const meanLoudness = (bars: readonly Bar[]): number =>
  bars.reduce((sum, { loudness }) => sum + loudness, 0) / bars.length;

const usualLoudness = (bars: readonly Bar[]): number => median(bars.map(({ loudness }) => loudness));

/** Where the full loudness of a drop sets in that the map has begin at a bar; it does so with a phrase of four bars. */
function findRise(bars: readonly Bar[], start: number, full: number): number {
  for (let bar = start; bar <= start + MISTAKEN; bar += 4) {
    if (meanLoudness(bars.slice(bar, bar + 4)) >= 0.8 * full) return bar;
  }
  return start;
}

/** The first bar of the break that leads to a bar; the bar itself where there is none. */
function findBreak(bars: readonly Bar[], end: number, full: number): number {
  // A build-up may end nearly as loud as its drop, so its last bars don't count alone.
  const isSoft = (bar: Bar, i: number) =>
    Math.min(bar.loudness, meanLoudness(bars.slice(Math.max(0, i - 3), i + 1))) < SOFT * full;
  const last = bars.findLastIndex((bar, i) => i < end && (isCalm(bar) || !isSoft(bar, i)));
  if (last < 0 || !isCalm(bars[last] as Bar)) return end;
  return bars.findLastIndex((bar, i) => i < last && !isCalm(bar)) + 1;
}

/** From where the kick is back, a break builds up to its drop. */
function nameBuildUp(bars: readonly Bar[], start: number, drop: number): void {
  const kick = bars.findIndex((bar, i) => i >= start && i < drop && !isCalm(bar));
  const beginning = bars[kick];
  if (!beginning) return;
  const build = Math.max(kick, drop - LONGEST_BUILD);
  for (const bar of bars.slice(start, build)) assign(bar, { type: 'break', raw: false });
  for (const bar of bars.slice(build, drop)) assign(bar, { type: 'build', raw: false, en: beginning.en });
}

const rename = (bars: readonly Bar[], from: SectionType, to: SectionType): void => {
  for (const bar of bars) if (bar.type === from) bar.type = to;
};

/** The bar after the last one from `start` on that is of the same type. */
function endOf(bars: readonly Bar[], start: number): number {
  const end = bars.findIndex(({ type }, i) => i > start && type !== bars[start]?.type);
  return end < 0 ? bars.length : end;
}

/** Moves the beginning of a drop. */
function beginDrop(bars: readonly Bar[], from: number, mapped: number): void {
  const { raw = false, en = 0 } = bars[mapped] ?? {};
  for (const bar of bars.slice(from, mapped)) assign(bar, { type: 'drop', raw, en });
}

/** Has the first drop begin where it is known to; until then nothing drops. Answers where it ends. */
function placeFirstDrop(bars: readonly Bar[], drop: number): number {
  const isDrop = ({ type }: Bar) => type === 'drop';
  const next = bars.findIndex((bar, i) => i >= drop && i <= drop + MISTAKEN && isDrop(bar));
  const mapped = next < 0 ? drop : next;
  const end = endOf(bars, mapped);
  const before = bars.findLastIndex((bar, i) => i < drop && !isDrop(bar)) + 1;
  const start = drop - before <= MISTAKEN ? before : drop;
  const full = usualLoudness(bars.slice(drop, end));

  rename(bars.slice(0, drop), 'drop', 'main');
  rename(bars.slice(mapped, end), bars[mapped]?.type ?? 'main', 'drop');
  beginDrop(bars, drop, mapped);
  nameBuildUp(bars, findBreak(bars, start, full), drop);
  return end;
}

/** A drop needs the break before it, unless the song begins with it. What only begins the song is no break. */
function correctDrop(bars: readonly Bar[], start: number, end: number): void {
  if (start === 0) return;
  const full = usualLoudness(bars.slice(start, end));
  const pause = findBreak(bars, start, full);
  if (pause === 0 || pause === start) rename(bars.slice(start, end), 'drop', 'main');
  else nameBuildUp(bars, pause, findRise(bars, start, full));
}

function sectionsOf(bars: readonly Bar[]): SongMapSection[] {
  const sections: SongMapSection[] = [];
  for (const [s, { type, raw, en }] of bars.entries()) {
    const last = sections.at(-1);
    if (last && last.type === type && last.raw === raw && last.en === en) last.e = s + 1;
    else sections.push({ s, e: s + 1, type, raw, en });
  }
  return sections;
}

/** Moves each part of the song but the first by a bar where that puts it whole phrases away from a drop. */
function onPhrases(map: SongMapRecord, drop: number): SongMapRecord {
  const barOf = (bar: number) => {
    const phrase = drop + 4 * Math.round((bar - drop) / 4);
    return bar > 0 && Math.abs(phrase - bar) <= 1 ? phrase : bar;
  };
  return { ...map, sections: withBars(map.sections, barOf).filter(({ s, e }) => s < e) };
}

const beatsTo = (time: number, { off, bpm }: SongMapRecord): number => Math.round(((time - off) * bpm) / 60);

/** Has a bar begin with the first drop. */
function alignedTo(dropStart: number, map: SongMapRecord): SongMapRecord {
  const aligned = beginLater(map, wrap(beatsTo(dropStart, map), 4));
  return onPhrases(aligned, beatsTo(dropStart, aligned) / 4);
}

function cuesOf({ sections, off, bpm }: SongMapRecord): SongMapRecord['cues'] {
  return sections.flatMap(({ s, type }, i) =>
    isCue(type) && type !== sections[i - 1]?.type ? [{ t: off + (s * 240) / bpm, type }] : [],
  );
}

function read(map: SongMapRecord, bpm: number, dropStart: number): SongMapRecord {
  const own = dropStart > 0 ? alignedTo(dropStart, map) : map;
  const bars = barsOf(own);
  const drop = dropStart > 0 ? beatsTo(dropStart, own) / 4 : 0;
  let start = drop > 0 && drop < bars.length ? placeFirstDrop(bars, drop) : 0;
  while (start < bars.length) {
    const end = endOf(bars, start);
    if (bars[start]?.type === 'drop') correctDrop(bars, start, end);
    start = end;
  }
  const corrected = { ...own, sections: sectionsOf(bars) };
  const felt = bpm > 0 ? inTempo(corrected, bpm) : corrected;
  return { ...felt, cues: cuesOf(felt) };
}

const known = new WeakMap<SongMapRecord, { facts: string; read: SongMapRecord }>();

/** The map as the lights follow it. Of drops and tempo the server's analysis knows best. */
export function lightMap(map: SongMapRecord | null, analysis: TrackFacts | null): SongMapRecord | null {
  if (!map?.sections?.length) return map;
  const bpm = analysis?.bpm ?? 0;
  const dropStart = (analysis?.src === 'server' && analysis.dropStart) || 0;
  const facts = `${bpm} ${dropStart}`;
  const last = known.get(map);
  if (last?.facts === facts) return last.read;
  const own = read(map, bpm, dropStart);
  known.set(map, { facts, read: own });
  return own;
}
