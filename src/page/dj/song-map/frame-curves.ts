/** What is heard in a sound, frame by frame: its loudness, and the strength of six bands of frequencies. */

import { clamp } from '../../../shared/clamp';
import { Spectrum } from '../analysis/measure/spectrum';
import { Curve } from './curve';

/** Samples that a frame looks at. */
const FRAME = 1024;
const FRAMES_PER_SECOND = 86;
const SHORTEST_SECONDS = 10;

const fadeInAndOut = Float64Array.from(
  { length: FRAME },
  (_, i) => 0.5 - 0.5 * Math.cos((2 * Math.PI * i) / (FRAME - 1)),
);

export interface FrameCurves {
  /** Frames in a second. */
  rate: number;
  loudness: Curve;
  sub: Curve;
  low: Curve;
  lowMid: Curve;
  mid: Curve;
  presence: Curve;
  high: Curve;
}

/** A band's strength in each frame. */
class Band {
  readonly curve: Curve;
  private readonly values: Float64Array;
  private readonly first: number;
  private readonly last: number;

  /** The frequencies in Hz. */
  constructor(from: number, to: number, sampleRate: number, frames: number) {
    const binOf = (frequency: number) =>
      clamp(Math.round((frequency * FRAME) / sampleRate), 1, FRAME / 2 - 1);
    this.first = binOf(from);
    this.last = binOf(to);
    this.values = new Float64Array(frames);
    this.curve = new Curve(this.values);
  }

  /** Takes the transform of two frames, the second of which was its imaginary part. */
  measure(frame: number, real: Float64Array, imaginary: Float64Array): void {
    let power = 0;
    let nextPower = 0;
    for (let bin = this.first; bin <= this.last; bin++) {
      const x = real[bin] ?? 0;
      const y = imaginary[bin] ?? 0;
      const mirroredX = real[FRAME - bin] ?? 0;
      const mirroredY = imaginary[FRAME - bin] ?? 0;
      power += (x + mirroredX) ** 2 + (y - mirroredY) ** 2;
      nextPower += (y + mirroredY) ** 2 + (x - mirroredX) ** 2;
    }
    const bins = Math.max(1, this.last - this.first + 1);
    this.values[frame] = Math.log(1 + (50 * power) / 4 / bins);
    this.values[frame + 1] = Math.log(1 + (50 * nextPower) / 4 / bins);
  }
}

/** Null for less than ten seconds. */
export function hearFrames(samples: Float32Array, sampleRate: number): FrameCurves | null {
  const hop = Math.round(sampleRate / FRAMES_PER_SECOND);
  const rate = sampleRate / hop;
  const frames = Math.max(0, Math.floor((samples.length - FRAME) / hop));
  if (frames < SHORTEST_SECONDS * rate) return null;

  const band = (from: number, to: number) => new Band(from, to, sampleRate, frames);
  const sub = band(30, 90);
  const low = band(90, 200);
  const lowMid = band(200, 500);
  const mid = band(500, 2000);
  const presence = band(2000, 5000);
  const high = band(5000, Math.min(11000, sampleRate / 2 - 100));
  const bands = [sub, low, lowMid, mid, presence, high];

  const spectrum = new Spectrum(FRAME);
  const real = new Float64Array(FRAME);
  const imaginary = new Float64Array(FRAME);
  for (let frame = 0; frame < frames; frame += 2) {
    const start = frame * hop;
    for (let i = 0; i < FRAME; i++) {
      const volume = fadeInAndOut[i] ?? 0;
      real[i] = (samples[start + i] ?? 0) * volume;
      imaginary[i] = (samples[start + hop + i] ?? 0) * volume;
    }
    spectrum.transform(real, imaginary);
    for (const band of bands) band.measure(frame, real, imaginary);
  }

  return {
    rate,
    loudness: loudnessOf(samples, frames, hop),
    sub: sub.curve,
    low: low.curve,
    lowMid: lowMid.curve,
    mid: mid.curve,
    presence: presence.curve,
    high: high.curve,
  };
}

/** Of the middle of each frame, as long as the step from one frame to the next. */
function loudnessOf(samples: Float32Array, frames: number, hop: number): Curve {
  const values = new Float64Array(frames);
  for (let frame = 0; frame < frames; frame++) {
    const start = frame * hop + FRAME / 2 - hop / 2;
    let sum = 0;
    for (let i = 0; i < hop; i++) sum += (samples[Math.floor(start) + i] ?? 0) ** 2;
    values[frame] = Math.sqrt(sum / hop);
  }
  return new Curve(values);
}
