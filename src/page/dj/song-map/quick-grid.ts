/** The beats that a song is mapped upon. */
import type { MixAnalysis } from '../../facades/dj';
import type { MapJob } from './map-thread';

/** Null without a tempo. */
export function gridOf(analysis: MixAnalysis | null | undefined): MapJob['grid'] {
  const { bpm, beatOffset = 0 } = analysis ?? {};
  return bpm && bpm > 40 ? { bpm, off: beatOffset } : null;
}

/** Listens to the samples where no analysis is known; every other one is enough. */
export function findGrid(samples: Float32Array, rate: number): MapJob['grid'] {
  const analyzer = window.KavoronMixAnalyzer;
  const step = Math.round(rate / (analyzer?.SR ?? rate)) || 2;
  const some = new Float32Array(Math.ceil(samples.length / step)).map((_, i) => samples[i * step] ?? 0);
  return gridOf(analyzer?.analyzeSamples(some, rate / step));
}
