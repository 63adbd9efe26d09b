/** The arithmetic that the whole show shares. */

/** Goes from one value to the other as the share goes from 0 to 1. */
export const mix = (from: number, to: number, share: number): number => from + (to - from) * share;

/** The rest of a division, which is never negative: beats and bars are, before a song's first one. */
export const wrap = (value: number, length: number): number => ((value % length) + length) % length;

/** A value on its way to another, the faster the smaller the base, and however long a tick takes. */
export const approach = (from: number, to: number, base: number, dt: number): number =>
  mix(from, to, 1 - base ** dt);

/** Chance that repeats: from 0 to below 1, always the same for a number and a seed. */
export function chance(seed: number, number: number): number {
  const value = Math.sin(number * 127.1 + seed * 311.7) * 43758.5453;
  return value - Math.floor(value);
}

/** A kick's light falls steeply. */
export const fadeKick = (kick: number, dt: number): number => kick * 0.0015 ** dt;
