/** Finds the key in which a track is written. */
import { clamp } from '../../../../shared/clamp';
import { rounded } from './numbers';
import { Spectrum } from './spectrum';

const WINDOW = 4096;
/** So many moments, spread over the track, tell its key. */
const MOMENTS = 140;
const FEWEST_MOMENTS = 8;
/** In Hz: where notes are told apart best. */
const LOWEST = 80;
const HIGHEST = 2000;

/** How well each of the twelve tones fits into a key, from its keynote up; measured by Krumhansl and Kessler. */
const MAJOR = [6.35, 2.23, 3.48, 2.33, 4.38, 4.09, 2.52, 5.19, 2.39, 3.66, 2.29, 2.88];
const MINOR = [6.33, 2.68, 3.52, 5.38, 2.6, 3.53, 2.54, 4.75, 3.98, 2.69, 3.34, 3.17];

/** The key's place on the Camelot wheel, on which neighbours go well together; the pitch class is 0 for C. */
export function camelot(pitchClass: number, minor: boolean): string {
  const major = minor ? pitchClass + 3 : pitchClass;
  return `${(((((major % 12) * 7) % 12) + 7) % 12) + 1}${minor ? 'A' : 'B'}`;
}

function correlation(a: readonly number[], b: readonly number[]): number {
  const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;
  const [meanA, meanB] = [mean(a), mean(b)];
  let [together, powerA, powerB] = [0, 0, 0];
  for (const [i, value] of a.entries()) {
    const [x, y] = [value - meanA, (b[i] ?? 0) - meanB];
    together += x * y;
    powerA += x * x;
    powerB += y * y;
  }
  return together / (Math.sqrt(powerA * powerB) || 1);
}

/** Which tone each bin of the spectrum belongs to, and how much of it: nothing of what lies between two tones. */
function tonesOfBins(rate: number): { bin: number; tone: number; weight: number }[] {
  const first = Math.ceil((LOWEST * WINDOW) / rate);
  const last = Math.min(WINDOW / 2 - 1, Math.floor((HIGHEST * WINDOW) / rate));
  return Array.from({ length: last - first + 1 }, (_, i) => {
    const bin = first + i;
    const pitch = 69 + 12 * Math.log2((bin * rate) / WINDOW / 440);
    const nearest = Math.round(pitch);
    return { bin, tone: nearest % 12, weight: Math.max(0, 1 - 2 * Math.abs(pitch - nearest)) };
  });
}

/** How much of each tone there is from one sample to another; undefined when too little can be heard. */
function tonesOf(
  samples: Float32Array,
  rate: number,
  start: number,
  end: number,
  quietest: number,
): number[] | undefined {
  const room = end - start - WINDOW;
  if (room <= 0) return undefined;
  const spectrum = new Spectrum(WINDOW);
  const bins = tonesOfBins(rate);
  const [real, imaginary] = [new Float64Array(WINDOW), new Float64Array(WINDOW)];
  const fade = real.map((_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / (WINDOW - 1)));
  const tones = new Array<number>(12).fill(0);
  let used = 0;
  for (let moment = 0; moment < MOMENTS; moment++) {
    const first = start + Math.floor((room * (moment + 0.5)) / MOMENTS);
    let power = 0;
    for (let i = 0; i < WINDOW; i++) {
      const sample = samples[first + i] ?? 0;
      power += sample * sample;
      real[i] = sample * (fade[i] ?? 0);
    }
    if (Math.sqrt(power / WINDOW) < quietest) continue;
    imaginary.fill(0);
    spectrum.transform(real, imaginary);
    const heard = new Array<number>(12).fill(0);
    for (const { bin, tone, weight } of bins) {
      heard[tone] = (heard[tone] ?? 0) + weight * Math.hypot(real[bin] ?? 0, imaginary[bin] ?? 0);
    }
    const sum = heard.reduce((total, amount) => total + amount, 0);
    if (sum <= 0) continue;
    for (const [tone, amount] of heard.entries()) tones[tone] = (tones[tone] ?? 0) + amount / sum;
    used++;
  }
  return used < FEWEST_MOMENTS ? undefined : tones;
}

/** Listens from one sample to another; what is quieter than `quietest` doesn't count. */
export function keyOf(
  samples: Float32Array,
  rate: number,
  start: number,
  end: number,
  quietest: number,
): { key: string | null; keyConf: number } {
  const tones = tonesOf(samples, rate, start, end, quietest);
  if (!tones) return { key: null, keyConf: 0 };
  const keys = tones.flatMap((_, root) => {
    const fromRoot = [...tones.slice(root), ...tones.slice(0, root)];
    return [MAJOR, MINOR].map((profile) => ({
      key: camelot(root, profile === MINOR),
      fit: correlation(fromRoot, profile),
    }));
  });
  const [best, second] = keys.toSorted((a, b) => b.fit - a.fit);
  if (!best || !second) return { key: null, keyConf: 0 };
  const keyConf = clamp((best.fit - 0.45) / 0.4) * clamp((best.fit - second.fit) / 0.08 + 0.35);
  return { key: best.key, keyConf: rounded(keyConf, 2) };
}
