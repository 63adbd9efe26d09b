/** A song bar by bar. */
import { type Beat, isKick, meanOf } from './beats';

export interface Bar extends Beat {
  hasKick: boolean;
}

/** The whole bars; the song's last beats may be left over. */
export function barsOf(beats: readonly Beat[]): Bar[] {
  const bars = Array.from({ length: Math.floor(beats.length / 4) }, (_, bar) => {
    const own = beats.slice(4 * bar, 4 * bar + 4);
    const all = meanOf(own);
    const kicks = own.filter(isKick).length;
    // Hard kicks can melt into one long bass, in which no single kick stands out.
    const hasKick = (kicks >= 2 && all.kick > 0.45) || (all.sub > 0.75 && all.loudness > 0.5);
    return { ...all, hasKick };
  });
  ignoreFills(bars);
  return bars;
}

/** A single bar between two that agree is a fill or a pause, and belongs to them. */
function ignoreFills(bars: readonly Bar[]): void {
  for (const [i, bar] of bars.entries()) {
    const before = bars[i - 1];
    const after = bars[i + 1];
    if (before && after && before.hasKick === after.hasKick) bar.hasKick = before.hasKick;
  }
}
