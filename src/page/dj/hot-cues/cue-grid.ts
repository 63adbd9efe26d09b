/** Where a song's beats lie, as far as it is known. */
import type { TrackName } from '../../../shared/records';
import { analysisOf } from '../analysis/analysis';
import { songMapOf } from '../song-map/song-map';

/** Slower than this is no tempo. */
const SLOWEST = 40;

export interface BeatGrid {
  /** The first start of a bar, and a beat's length, in seconds. */
  off: number;
  beat: number;
}

export function beatGridOf(name: TrackName): BeatGrid | null {
  const map = songMapOf(name);
  if (map && map.bpm > SLOWEST) return { off: map.off, beat: 60 / map.bpm };
  const analysis = analysisOf(name);
  if (!analysis?.bpm || analysis.bpm <= SLOWEST) return null;
  return { off: analysis.beatOffset || 0, beat: 60 / analysis.bpm };
}
