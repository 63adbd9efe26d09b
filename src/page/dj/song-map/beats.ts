/** What is heard on each beat of a song. */
import { clamp } from '../../../shared/clamp';
import type { FrameCurves } from './frame-curves';

/** From 0 to 1, relative to the song's other beats. */
export interface Beat {
  kick: number;
  sub: number;
  /** How long the bass holds after the kick. */
  tail: number;
  /** Bass halfway to the next beat. */
  offbeat: number;
  clap: number;
  hat: number;
  /** Held sounds between the beats: synthesizers and voices. */
  lead: number;
  loudness: number;
  /** Hits of a roll. */
  roll: number;
}

export const isKick = ({ kick }: Beat): boolean => kick > 0.38;

/** All in seconds: where the beats begin, how far apart they are, and how long the song is. */
export interface BeatGrid {
  start: number;
  length: number;
  duration: number;
}

/** All but the tail, which is a share of the kick's own bass. */
const RELATIVE = ['kick', 'sub', 'offbeat', 'clap', 'hat', 'lead', 'loudness', 'roll'] as const;

export function hearBeats(curves: FrameCurves, { start, length, duration }: BeatGrid): Beat[] {
  const hearBeat = listenTo(curves, length * curves.rate);
  const beats = Array.from({ length: Math.floor((duration - start) / length) }, (_, beat) =>
    hearBeat(Math.round((start + beat * length) * curves.rate)),
  );
  for (const measure of RELATIVE) {
    const onScale = scaleOf(beats.map((beat) => beat[measure]));
    for (const beat of beats) beat[measure] = onScale(beat[measure]);
  }
  for (const beat of beats) beat.tail = clamp((beat.tail - 0.35) / 0.55);
  return beats;
}

/** The mean of all beats or bars, measure by measure. */
export function meanOf(parts: readonly Beat[]): Beat {
  const mean = (measure: keyof Beat) =>
    parts.reduce((sum, part) => sum + part[measure], 0) / Math.max(1, parts.length);
  return {
    kick: mean('kick'),
    sub: mean('sub'),
    tail: mean('tail'),
    offbeat: mean('offbeat'),
    clap: mean('clap'),
    hat: mean('hat'),
    lead: mean('lead'),
    loudness: mean('loudness'),
    roll: mean('roll'),
  };
}

/** Hears the beat that begins with a frame; `length` is in frames, too. */
function listenTo(curves: FrameCurves, length: number): (frame: number) => Beat {
  const { loudness, sub, low, lowMid, mid, presence, high } = curves;
  const subRises = sub.rises();
  const lowRises = low.rises();
  const midRises = mid.rises();
  const presenceRises = presence.rises();
  /** A share of the beat. */
  const part = (of: number) => Math.round(of * length);
  const attackLength = Math.max(3, part(0.12));

  function countHits(frame: number): number {
    const strength = (at: number) => presenceRises.at(at) + midRises.at(at);
    let hits = 0;
    for (let at = frame + 1; at < frame + length - 1; at++) {
      const here = strength(at);
      if (here > 0.35 && here >= strength(at - 1) && here >= strength(at + 1)) hits += 1;
    }
    return hits;
  }

  return (frame) => {
    const attack = [frame - 2, frame + attackLength] as const;
    const whole = [frame, frame + part(1) - 1] as const;
    const held = [frame + part(0.2), frame + part(0.95)] as const;
    const between = [frame + part(0.5) - 2, frame + part(0.5) + 3] as const;
    const peak = Math.max(sub.max(...attack), low.max(...attack));
    const before = low.min(frame - part(0.3), frame - 2);
    return {
      kick: subRises.max(...attack) + 0.8 * lowRises.max(...attack) + 0.5 * Math.max(0, peak - before),
      sub: sub.mean(...whole),
      tail: peak === 0 ? 0 : low.mean(frame + part(0.3), frame + part(0.8)) / peak,
      offbeat: lowRises.max(...between) + 0.5 * subRises.max(...between),
      clap: presenceRises.max(...attack) + 0.6 * midRises.max(...attack),
      hat: high.mean(...whole),
      lead: mid.mean(...held) + 0.7 * presence.mean(...held) + 0.3 * lowMid.mean(...held),
      loudness: loudness.mean(...whole),
      roll: countHits(frame),
    };
  };
}

/** Puts a value on a scale from 0 for the song's lowest to 1 for its highest, without the outermost twentieths. */
function scaleOf(values: number[]): (value: number) => number {
  values.sort((a, b) => a - b);
  const lowest = values[Math.floor(0.05 * values.length)] ?? 0;
  const highest = values[Math.floor(0.95 * values.length)] || 1;
  return (value) => clamp((value - lowest) / Math.max(1e-6, highest - lowest));
}
