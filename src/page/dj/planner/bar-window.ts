/** Kick and lead levels over some bars of a song. */
import type { MixPlanner, SongStructure } from '../../facades/dj';
import { roundHalfUp } from './song-structure';

/** The levels go up to this. */
const HIGHEST = 9;
/** Up to this level a bar has no vocals or melody to speak of. */
const QUIET = 3;

/** The bar that begins next to this time. */
function barAt({ bars, bar }: SongStructure, time: number): number {
  return Math.max(0, roundHalfUp((time - (bars?.t0 ?? 0)) / (bars?.len || bar)));
}

export const levelsFrom: MixPlanner['win'] = (song, time, count) => {
  if (!song.bars || !song.bpm || count <= 0) return null;
  const { L, K } = song.bars;
  const first = barAt(song, time);
  const lead = L.slice(first, first + count);
  if (lead.length === 0) return null;
  const kick = lead.map((_, i) => K[first + i] ?? 0);
  const mean = (levels: readonly number[]) =>
    levels.reduce((sum, level) => sum + level, 0) / HIGHEST / lead.length;
  return { K: mean(kick), L: mean(lead), Lmax: Math.max(...lead) / HIGHEST };
};

/** How many bars from this time on are without a lead. */
export function countQuietBars(song: SongStructure, time: number, most: number): number {
  if (!song.bars || !song.bpm) return 0;
  const first = barAt(song, time);
  const next = song.bars.L.slice(first, first + most);
  const loud = next.findIndex((level) => level > QUIET);
  return loud < 0 ? next.length : loud;
}
