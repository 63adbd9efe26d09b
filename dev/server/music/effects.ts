/** What is done to whole tracks of a song: echo, reverb, pumping, loudness and the limiter. */
import { ALIVE, RATE, type Stereo } from './synth';

/** Repeats that change sides, like a ping-pong delay; a track in the centre has one side that answers itself. */
export class Echo {
  private readonly left: Float32Array;
  private readonly right: Float32Array;
  private index = 0;

  constructor(
    seconds: number,
    private readonly feedback: number,
  ) {
    this.left = new Float32Array(Math.round(seconds * RATE));
    this.right = new Float32Array(this.left.length);
  }

  run({ left, right }: Stereo, length: number): void {
    const { left: pastLeft, right: pastRight, feedback } = this;
    let { index } = this;
    for (let i = 0; i < length; i++) {
      const fromLeft = (pastLeft[index] ?? 0) * feedback;
      const fromRight = (pastRight[index] ?? 0) * feedback;
      const nextLeft = (left[i] ?? 0) + fromRight + ALIVE;
      const nextRight = left === right ? nextLeft : (right[i] ?? 0) + fromLeft + ALIVE;
      left[i] = nextLeft;
      right[i] = nextRight;
      pastLeft[index] = nextLeft;
      pastRight[index] = nextRight;
      if (++index === pastLeft.length) index = 0;
    }
    this.index = index;
  }
}

/** One path of the sound through a room, which comes back again and again, each time softer and duller. */
class Comb {
  private readonly past: Float32Array;
  private readonly feedback: number;
  private index = 0;
  private dull = 0;

  constructor(length: number, seconds: number) {
    this.past = new Float32Array(length);
    this.feedback = 10 ** ((-3 * length) / (seconds * (RATE / 2)));
  }

  run(input: Float32Array, output: Float32Array, length: number, sign: number): void {
    const { past, feedback } = this;
    let { index, dull } = this;
    for (let i = 0; i < length; i++) {
      const now = past[index] ?? 0;
      dull = now * 0.7 + dull * 0.3;
      past[index] = (input[i] ?? 0) + dull * feedback;
      output[i] = (output[i] ?? 0) + now * sign;
      if (++index === past.length) index = 0;
    }
    this.index = index;
    this.dull = dull;
  }
}

/** Blurs single repeats into one another. */
class Blur {
  private readonly past: Float32Array;
  private index = 0;

  constructor(length: number) {
    this.past = new Float32Array(length);
  }

  run(sound: Float32Array, length: number): void {
    const { past } = this;
    let { index } = this;
    for (let i = 0; i < length; i++) {
      const before = past[index] ?? 0;
      const now = (sound[i] ?? 0) + before * 0.5;
      past[index] = now;
      sound[i] = before - now * 0.5;
      if (++index === past.length) index = 0;
    }
    this.index = index;
  }
}

/** A room for one side. It works at half the sample rate, since reverb has no treble to lose. */
export class Reverb {
  private readonly combs: readonly Comb[];
  private readonly blurs: readonly Blur[];
  private input = new Float32Array(0);
  private output = new Float32Array(0);
  private before = 0;

  /** Another `spread` for each side makes the room wide. */
  constructor(
    seconds: number,
    private readonly wet: number,
    spread = 0,
  ) {
    this.combs = [787, 863, 941, 1031].map((length) => new Comb(length + spread, seconds));
    this.blurs = [277, 113].map((length) => new Blur(length + spread));
  }

  /** `length` must be even. */
  run(sound: Float32Array, length: number): void {
    const half = length >> 1;
    if (this.input.length < half) {
      this.input = new Float32Array(half);
      this.output = new Float32Array(half);
    }
    const { input, output, wet } = this;
    for (let i = 0; i < half; i++) input[i] = ((sound[2 * i] ?? 0) + (sound[2 * i + 1] ?? 0)) * 0.125 + ALIVE;
    output.fill(0, 0, half);
    for (const [i, comb] of this.combs.entries()) comb.run(input, output, half, i % 2 === 0 ? 1 : -1);
    for (const blur of this.blurs) blur.run(output, half);
    let { before } = this;
    for (let i = 0; i < half; i++) {
      const now = (output[i] ?? 0) * wet;
      sound[2 * i] = (sound[2 * i] ?? 0) + (before + now) / 2;
      sound[2 * i + 1] = (sound[2 * i + 1] ?? 0) + now;
      before = now;
    }
    this.before = before;
  }
}

/** Makes room for the kick drum: the sound ducks at each hit and swells back. */
export class Pump {
  private readonly curve: Float32Array;
  private position: number;

  constructor(seconds: number, depth: number) {
    const attack = 0.004 * RATE;
    this.curve = new Float32Array(Math.round(seconds * RATE));
    for (let i = 0; i < this.curve.length; i++)
      this.curve[i] = 1 - depth * (1 - i / this.curve.length) * Math.min(1, i / attack);
    this.position = this.curve.length;
  }

  /** A hit that comes before the sound is back at its level is passed over. */
  run(sound: Float32Array, length: number, hits: readonly number[]): void {
    const { curve } = this;
    let { position } = this;
    let from = 0;
    for (const hit of [...hits, length]) {
      const end = Math.min(hit, from + curve.length - position) | 0;
      for (let i = from; i < end; i++) sound[i] = (sound[i] ?? 0) * (curve[position++] ?? 1);
      if (hit < length && position === curve.length) position = 0;
      from = hit | 0;
    }
    this.position = position;
  }
}

/** The mean square of each 100 ms, weighted as the ear hears it (ITU-R BS.1770 at 44.1 kHz). */
function heardPower(sound: Float32Array): Float64Array {
  const length = RATE / 10;
  const powers = new Float64Array(Math.floor(sound.length / length));
  let x1 = 0;
  let x2 = 0;
  let y1 = 0;
  let y2 = 0;
  let z1 = 0;
  let z2 = 0;
  for (let block = 0; block < powers.length; block++) {
    let sum = 0;
    const start = block * length;
    for (let i = start; i < start + length; i++) {
      const x = (sound[i] ?? 0) + 1e-15;
      const y =
        1.5308412300503478 * x -
        2.6509799951547297 * x1 +
        1.169079079921587 * x2 +
        1.6636551132560204 * y1 -
        0.7125954280732254 * y2;
      const z = y - 2 * y1 + y2 + 1.9891696736297957 * z1 - 0.9891990357870394 * z2;
      x2 = x1;
      x1 = x;
      y2 = y1;
      y1 = y;
      z2 = z1;
      z1 = z;
      sum += z * z;
    }
    powers[block] = sum / length;
  }
  return powers;
}

const toLoudness = (power: number): number => -0.691 + 10 * Math.log10(power + 1e-12);

function mean(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length);
}

/** Integrated loudness in LUFS from the power of each 100 ms, quiet passages left out as the standard says. */
function integrated(powers: Float64Array): number {
  const windows: number[] = [];
  for (let i = 0; i + 3 < powers.length; i++) windows.push(mean([...powers.subarray(i, i + 4)]));
  const audible = windows.filter((power) => toLoudness(power) > -70);
  const gate = toLoudness(mean(audible)) - 10;
  return toLoudness(mean(audible.filter((power) => toLoudness(power) > gate)));
}

/** Samples between two points of a limiter's curve. */
const STEP = 64;
const CEILING = 0.966;

/** The highest sample of every 64, over all sounds that are collected. */
export class Peaks {
  readonly values: Float32Array;

  constructor(length: number) {
    this.values = new Float32Array(Math.ceil(length / STEP)).fill(1e-9);
  }

  collect(sound: Float32Array, start: number): void {
    const { values } = this;
    const offset = start | 0;
    for (let i = 0; i < sound.length; i++) {
      const size = Math.abs(sound[i] ?? 0);
      const block = (offset + i) >> 6;
      if (size > (values[block] ?? 0)) values[block] = size;
    }
  }
}

/** The gain over time, a point every 64 samples with straight lines between, that keeps all below the ceiling. */
function limited(peaks: Float32Array, gain: number): Float32Array {
  const points = new Float32Array(peaks.length + 1).fill(gain);
  for (const [block, peak] of peaks.entries()) {
    const most = CEILING / peak;
    if (most < (points[block] ?? 0)) points[block] = most;
    if (most < (points[block + 1] ?? 0)) points[block + 1] = most;
  }
  const rise = (gain * STEP) / (0.12 * RATE);
  const fall = (gain * STEP) / (0.004 * RATE);
  for (let i = 1; i < points.length; i++)
    points[i] = Math.min(points[i] ?? gain, (points[i - 1] ?? gain) + rise);
  for (let i = points.length - 2; i >= 0; i--)
    points[i] = Math.min(points[i] ?? gain, (points[i + 1] ?? gain) + fall);
  return points;
}

/** What a curve leaves of the power in one 100 ms; the loud moments, at which it is lowest, count most. */
function gainOf(peaks: Float32Array, curve: Float32Array, part: number): number {
  const perPart = RATE / 10 / STEP;
  let before = 1e-12;
  let after = 1e-12;
  for (let i = Math.floor(part * perPart); i < (part + 1) * perPart; i++) {
    const power = (peaks[i] ?? 0) ** 2;
    before += power;
    after += power * (curve[i] ?? 0) ** 2;
  }
  return after / before;
}

/**
 * The gain curve that brings a mix to a loudness (LUFS) without clipping. Stems that are played through the mix's
 * own curve add up to the mix; `peaks` are those of the stems and the mix, since a stem can be louder than the sum.
 */
export function masterCurve(mix: Stereo, { values: peaks }: Peaks, loudness: number): Float32Array {
  const right = heardPower(mix.right);
  const powers = heardPower(mix.left).map((power, i) => power + (right[i] ?? 0));
  let level = loudness - integrated(powers);
  let curve = limited(peaks, 10 ** (level / 20));
  // The limiter takes some loudness away, so the level is corrected by what is missing.
  for (let pass = 0; pass < 4; pass++) {
    level += loudness - integrated(powers.map((power, i) => power * gainOf(peaks, curve, i)));
    curve = limited(peaks, 10 ** (level / 20));
  }
  return curve;
}

/** The finished 16-bit samples of one side. They take the place of `sound` in memory, which is used up. */
export function toSamples(sound: Float32Array, curve: Float32Array): Int16Array {
  const samples = new Int16Array(sound.buffer, sound.byteOffset, sound.length);
  for (let block = 0; block * STEP < sound.length; block++) {
    let gain = (curve[block] ?? 0) * 32767;
    const step = ((curve[block + 1] ?? 0) * 32767 - gain) / STEP;
    const end = Math.min(sound.length, (block + 1) * STEP);
    for (let i = block * STEP; i < end; i++) {
      samples[i] = Math.round((sound[i] ?? 0) * gain);
      gain += step;
    }
  }
  return samples;
}
