/** How strongly something begins in each frame: the sum of what bass, mids and highs gain. */
import type { SoundFrames } from './sound-frames';

/** A value between those of all frames from `first` to `last`; every second one is enough to find it. */
export function percentile(values: Float64Array, part: number, first: number, last: number): number {
  const some = values.subarray(first, last + 1).filter((_, i) => i % 2 === 0);
  return some.sort()[Math.floor((some.length - 1) * part)] ?? 0;
}

/** `first` and `last` bound what can be heard. */
export function onsetsOf({ all, low, high, count }: SoundFrames, first: number, last: number): Float64Array {
  const mid = all.map((level, i) =>
    Math.sqrt(Math.max(0, level ** 2 - (low[i] ?? 0) ** 2 - (high[i] ?? 0) ** 2)),
  );
  const onsets = new Float64Array(count);
  for (const [levels, weight] of [
    [low, 1],
    [mid, 1],
    [high, 0.6],
  ] as const) {
    const reference = percentile(levels, 0.9, first, last) || 0.000000001;
    const felt = levels.map((level) => Math.log(1 + (10 * level) / reference));
    for (let i = 1; i < count; i++) {
      onsets[i] = (onsets[i] ?? 0) + weight * Math.max(0, (felt[i] ?? 0) - (felt[i - 1] ?? 0));
    }
  }
  const mean = onsets.reduce((sum, onset) => sum + onset, 0) / count;
  return onsets.map((onset) => Math.max(0, onset - mean));
}
