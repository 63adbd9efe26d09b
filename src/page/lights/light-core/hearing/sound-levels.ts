/** Measures sound by what an analyser gives: bytes of its spectrum and of its waveform. */
import type { SoundLevels } from '../hearing-state';

/** In Hz. */
const BANDS = { bass: [30, 160], mid: [300, 2500], high: [5000, 14_000], loud: [40, 9000] } as const;
const KICK_BELOW = 150;

/** `rate` is in samples a second. */
export function levelsOfSound(spectrum: Uint8Array, waveform: Uint8Array, rate: number): SoundLevels {
  const width = rate / 2 / spectrum.length;
  const level = ([low, high]: readonly [low: number, high: number]) => {
    const first = Math.max(1, Math.floor(low / width));
    const last = Math.min(spectrum.length - 1, Math.ceil(high / width));
    let sum = 0;
    for (let bin = first; bin <= last; bin++) sum += spectrum[bin] ?? 0;
    return sum / Math.max(1, last - first + 1) / 255;
  };
  return {
    bass: level(BANDS.bass),
    mid: level(BANDS.mid),
    high: level(BANDS.high),
    loud: level(BANDS.loud),
    kick: kickLevel(waveform, rate),
  };
}

/** The lowest sounds' loudness; their filter needs the first quarter to settle. */
function kickLevel(waveform: Uint8Array, rate: number): number {
  const share = 1 - Math.exp((-2 * Math.PI * KICK_BELOW) / rate);
  const from = Math.floor(waveform.length / 4);
  let low = 0;
  let power = 0;
  for (let i = 0; i < waveform.length; i++) {
    low += (((waveform[i] ?? 128) - 128) / 128 - low) * share;
    if (i >= from) power += low * low;
  }
  return Math.sqrt(power / (waveform.length - from)) * 2.2;
}
