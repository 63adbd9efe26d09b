/** Where a track can be heard, how loud it is, and where its energy comes and goes. All are frames. */
import type { SoundFrames } from './sound-frames';

/** Relative to the loud frames: 40 dB less is silence, and what is below the other one doesn't count as loudness. */
const SILENT = 0.01;
const BODY = 0.1;
/** In seconds. */
const AVERAGED = 1.5;

export interface LoudParts {
  /** The level that nine tenths of the frames stay below. */
  reference: number;
  /** The first and the last frame that can be heard; the number of all frames and the last one when none can. */
  intro: number;
  end: number;
  /** The root mean square of what counts. */
  body: number;
  drop: number;
  outro: number;
}

/** Each frame's mean with the ones before it. */
function smoothed(levels: Float64Array, width: number): Float64Array {
  let sum = 0;
  return levels.map((level, i) => {
    sum += level - (levels[i - width] ?? 0);
    return sum / Math.min(i + 1, width);
  });
}

export function loudPartsOf({ all, count, pace }: SoundFrames): LoudParts {
  const reference = all.toSorted()[Math.floor(0.9 * count)] || 0.000001;
  const heard = (level: number) => level >= reference * SILENT;
  const first = all.findIndex(heard);
  const intro = first < 0 ? count : first;
  const end = first < 0 ? count - 1 : all.findLastIndex(heard);

  const loud = all.subarray(intro, end + 1).filter((level) => level > reference * BODY);
  const body = Math.sqrt(loud.reduce((sum, level) => sum + level * level, 0) / Math.max(1, loud.length));

  const levels = smoothed(all, Math.round(AVERAGED * pace));
  const isLoud = (frame: number, part: number) => (levels[frame] ?? 0) >= part * body;

  const latestDrop = Math.min(end, intro + Math.round(75 * pace));
  let full = intro;
  while (full < latestDrop && !isLoud(full, 0.85)) full++;
  const drop = full < latestDrop ? Math.max(intro, full - Math.round(AVERAGED * pace)) : intro;

  const earliestOutro = Math.max(intro, end - Math.round(30 * pace)) + 1;
  let outro = end;
  while (outro > earliestOutro && !isLoud(outro, 0.45)) outro--;

  return { reference, intro, end, body, drop, outro };
}
