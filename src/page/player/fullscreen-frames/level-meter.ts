/**
 * Loud music keeps every level near its top, where nothing seems to move. These meters tell where a value lies between
 * the lowest and the highest that it took lately, from 0 to 1.
 */

/** A smaller range is noise. */
const LEAST_RANGE = 0.14;

export function createMeter(): (value: number, frames: number) => number {
  let floor = 1;
  let peak = 0;
  return (value, frames) => {
    floor = value < floor ? value : floor + (value - floor) * (1 - 0.994 ** frames);
    peak = value > peak ? value : peak - (peak - value) * (1 - 0.994 ** frames);
    return Math.min(1, (value - floor) / Math.max(LEAST_RANGE, peak - floor));
  };
}
