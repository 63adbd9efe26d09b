/** What the measurements reckon with again and again. */
import { clamp } from '../../../../shared/clamp';

/** Where the value lies between the two bounds, from 0 to 1. */
export const between = (value: number, low: number, high: number): number =>
  clamp((value - low) / (high - low));

/** The value in the middle; 0 where there is none. */
export const median = (values: readonly number[]): number =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? 0;

/** Rounds to a number of decimal places, halves upwards. */
export function rounded(value: number, places: number): number {
  const parts = 10 ** places;
  return Math.round(value * parts) / parts;
}
