/** The music's spectrum in a few bands from 0 to 1, narrow in the bass and wide in the treble. */
import { state } from '../../core/page';

const QUIET = 0.08;

export function getVisualizerBars(count: number): number[] {
  const { pcAnalyser, pcAnalyserData: bins, lastKnownPlaying } = state;
  if (!pcAnalyser) {
    const seconds = Date.now() / 1000;
    const wave = (band: number) =>
      0.12 + 0.05 * Math.sin(1.4 * seconds + 0.4 * band) + 0.04 * Math.sin(0.7 * seconds + 0.9 * band);
    // Without an analyser the bands are made up: a slow wave while music plays, a flat 0.08
    // otherwise.
    return Array.from({ length: count }, (_, band) => (lastKnownPlaying ? wave(band) : QUIET));
  }
  pcAnalyser.getByteFrequencyData(bins);
  // The power of 1.8 crowds the edges in the bass, and only the lower half of the bins is used: of
  // 1024 bins, band 48 of 96 begins at bin 147.
  const edge = (band: number) => Math.floor((band / count) ** 1.8 * bins.length * 0.5);
  return Array.from({ length: count }, (_, band) => {
    const first = edge(band);
    // In the bass two edges can fall on the same bin; one bin at least keeps the division below
    // from being by zero.
    const end = Math.max(first + 1, edge(band + 1));
    let sum = 0;
    for (let bin = first; bin < end; bin++) sum += bins[bin] ?? 0;
    return Math.max(0.06, sum / (end - first) / 255);
  });
}
