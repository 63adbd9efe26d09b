/**
 * Finds the tempo that people feel. What this device hears may be half or double of it: a ballad's quavers are as fast as
 * drum and bass, whose slower half is a ballad's. Mixes don't mind, but the lights would be far too fast or too slow.
 */
import type { MixAnalysis } from '../../../facades/dj';
import type { TrackFacts } from '../rig';

/** Beats a minute that are likely to be double, and those that are likely to be half. */
const DOUBLE = { from: 140, to: 200 };
const HALF = { from: 80, to: 95 };
/** Bass drums in a beat: a ballad strikes every other one at most, and drum and bass between them as well. */
const FEW = 0.73;
const MANY = 1.44;

function factorOf({ src, bpm, kicks }: MixAnalysis): number {
  if (src === 'server' || !bpm || !kicks) return 1;
  const kicksInBeat = (kicks * 60) / bpm;
  if (bpm >= DOUBLE.from && bpm <= DOUBLE.to && kicksInBeat < FEW) return 0.5;
  return bpm >= HALF.from && bpm <= HALF.to && kicksInBeat > MANY ? 2 : 1;
}

/** What is known of a track, with its felt tempo. */
export function inFeltTempo(analysis: MixAnalysis | null): TrackFacts | null {
  if (!analysis) return null;
  const factor = factorOf(analysis);
  return factor === 1 ? analysis : { ...analysis, bpm: (analysis.bpm ?? 0) * factor };
}
