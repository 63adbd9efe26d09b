/** How often the bass drum strikes. */
import type { LoudParts } from './loud-parts';
import type { SoundFrames } from './sound-frames';

/** In seconds. */
const SHORTEST_GAP = 0.18;

/** What nine tenths of the rises stay below; every third frame is enough to find it. */
function usualRise(rises: Float64Array): number {
  const some = rises.filter((rise, i) => i % 3 === 0 && rise > 0).sort();
  return some[Math.floor(0.9 * some.length)] ?? 0;
}

/** Kicks in a second of what can be heard. */
export function kickRateOf({ kick, pace }: SoundFrames, { intro, end }: LoudParts): number {
  const rises = kick.map((level, i) => Math.max(0, level - (kick[i - 1] ?? level)));
  const heard = kick.subarray(intro, end + 1);
  const mean = heard.reduce((sum, level) => sum + level, 0) / Math.max(1, heard.length);
  const threshold = 0.5 * Math.max(usualRise(rises.subarray(intro, end + 1)), 0.25 * mean);

  const gap = Math.round(SHORTEST_GAP * pace);
  let kicks = 0;
  let last = -gap;
  for (let i = Math.max(1, intro); i < end; i++) {
    const rise = rises[i] ?? 0;
    const isPeak = rise > threshold && rise >= (rises[i - 1] ?? 0) && rise >= (rises[i + 1] ?? 0);
    if (!isPeak || i - last < gap) continue;
    kicks++;
    last = i;
  }
  return kicks / Math.max(1, (end - intro) / pace);
}
