/** Hears a song as the page's analyser would. */
import { Spectrum } from '../../src/page/dj/analysis/measure/spectrum';
import { levelsOfSound } from '../../src/page/lights/light-core/hearing/sound-levels';
import type { SoundLevels } from '../../src/page/lights/light-core/hearing-state';
import { clamp } from '../../src/shared/clamp';
import { STEP } from './whole-show';

/** Those of the page's analyser, with the browser's range of decibels. */
const SIZE = 1024;
const SMOOTHING = 0.6;
const [QUIETEST, LOUDEST] = [-100, -30];

const blackman = Float64Array.from({ length: SIZE }, (_, i) => {
  const turn = (2 * Math.PI * i) / SIZE;
  return 0.42 - 0.5 * Math.cos(turn) + 0.08 * Math.cos(2 * turn);
});

/** The levels every 25 ms; `rate` is in samples a second. */
export function listen(samples: Float32Array, rate: number): SoundLevels[] {
  const fourier = new Spectrum(SIZE);
  const [real, imaginary] = [new Float64Array(SIZE), new Float64Array(SIZE)];
  const magnitudes = new Float64Array(SIZE / 2);
  const [spectrum, waveform] = [new Uint8Array(SIZE / 2), new Uint8Array(SIZE)];
  return Array.from({ length: Math.floor(samples.length / rate / STEP) }, (_, step) => {
    const end = Math.round(step * STEP * rate);
    for (let i = 0; i < SIZE; i++) {
      const sample = samples[end - SIZE + i] ?? 0;
      real[i] = sample * (blackman[i] ?? 0);
      waveform[i] = clamp(128 * (1 + sample), 0, 255);
    }
    imaginary.fill(0);
    fourier.transform(real, imaginary);
    for (let bin = 0; bin < SIZE / 2; bin++) {
      const magnitude = Math.hypot(real[bin] ?? 0, imaginary[bin] ?? 0) / SIZE;
      magnitudes[bin] = SMOOTHING * (magnitudes[bin] ?? 0) + (1 - SMOOTHING) * magnitude;
      const decibels = 20 * Math.log10(magnitudes[bin] || 1e-9);
      spectrum[bin] = clamp((255 * (decibels - QUIETEST)) / (LOUDEST - QUIETEST), 0, 255);
    }
    return levelsOfSound(spectrum, waveform, rate);
  });
}
