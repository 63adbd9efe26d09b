/** Measures what a DJ wants to know of a track. Pure reckoning, a tenth of a second for a song. */
import { clamp } from '../../../../shared/clamp';
import type { MixAnalysis } from '../../../facades/dj';
import { confidenceOf, downbeatOf } from './beat-grid';
import { kickRateOf } from './kick-rate';
import { type LoudParts, loudPartsOf } from './loud-parts';
import { keyOf } from './musical-key';
import { between, rounded } from './numbers';
import { onsetsOf, percentile } from './onsets';
import { framesOf, type SoundFrames, SR } from './sound-frames';
import { pulseOf } from './tempo';

const VERSION = 4;
/** In seconds. */
const SHORTEST_TRACK = 8;

interface Grid {
  /** Null without a pulse. */
  bpm: number | null;
  confidence: number;
  beatOffset: number;
}

function gridOf(frames: SoundFrames, { intro, outro, end }: LoudParts): Grid {
  const { low, pace } = frames;
  const onsets = onsetsOf(frames, intro, end);
  const from = Math.max(intro, Math.round(pace));
  const to = Math.min(Math.max(from + Math.round(20 * pace), outro), from + Math.round(150 * pace));
  const stretch = { onsets, from, to, pace };
  const pulse = pulseOf(stretch);
  if (!pulse) return { bpm: null, confidence: 0, beatOffset: 0 };

  const strong = percentile(onsets, 0.95, intro, end) || 0.000000001;
  const start = pulse.first + downbeatOf(pulse, stretch, low) * pulse.period;
  return {
    bpm: pulse.bpm,
    confidence: confidenceOf(pulse, stretch, strong),
    beatOffset: (start / pace) % (240 / pulse.bpm),
  };
}

/** The part of the power that a band has in what can be heard. */
function shareOf(band: Float64Array, { all }: SoundFrames, { intro, end }: LoudParts): number {
  const power = (levels: Float64Array) =>
    levels.subarray(intro, end + 1).reduce((sum, level) => sum + level * level, 0);
  return power(band) / (power(all) || 1);
}

function energyOf(loudness: number, kicks: number, bright: number, { bpm, confidence }: Grid): number {
  return clamp(
    0.32 * between(loudness, -24, -8) +
      0.26 * between(kicks, 0.6, 3.2) +
      0.17 * between(bright, 0.01, 0.12) +
      0.13 * confidence +
      0.12 * between(bpm ?? 100, 80, 150),
  );
}

/** Takes mono samples from -1 to 1; null for less than 8 seconds. */
export function analyzeSamples(samples: Float32Array, rate = SR): MixAnalysis | null {
  const frames = framesOf(samples, rate);
  const { hop, pace, count } = frames;
  if (count < SHORTEST_TRACK * pace) return null;
  const parts = loudPartsOf(frames);
  const { reference, intro, end, body, drop, outro } = parts;
  const loudness = 20 * Math.log10(body + 0.000000001);
  const kicks = kickRateOf(frames, parts);
  const bass = shareOf(frames.low, frames, parts);
  const bright = shareOf(frames.high, frames, parts);
  const key = keyOf(samples, rate, intro * hop, (end + 1) * hop, 0.15 * reference);
  const grid = gridOf(frames, parts);

  const bpm = grid.bpm && rounded(grid.bpm, 2);
  const beatOffset = rounded(grid.beatOffset, 3);
  return {
    bpm,
    confidence: rounded(grid.confidence, 2),
    // Rounded up to a whole bar, it is the start of that bar.
    beatOffset: bpm && beatOffset >= 240 / bpm ? 0 : beatOffset,
    introStart: rounded(intro / pace, 2),
    outroStart: rounded(outro / pace, 2),
    dropStart: rounded(drop / pace, 2),
    end: rounded((end + 1) / pace, 2),
    duration: rounded(samples.length / rate, 2),
    loudness: rounded(loudness, 1),
    ...key,
    energy: rounded(energyOf(loudness, kicks, bright, grid), 2),
    bass: rounded(bass, 3),
    bright: rounded(bright, 3),
    kicks: rounded(kicks, 2),
    v: VERSION,
  };
}
