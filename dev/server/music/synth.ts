/**
 * The instruments' building blocks. Every sound is made once as a short buffer and then mixed in wherever it
 * is played, which is what makes a whole song quick to render.
 */
export const RATE = 44100;

/** One buffer may serve as both sides: such a sound lies in the centre. */
export interface Stereo {
  readonly left: Float32Array;
  readonly right: Float32Array;
}

export type Wave = 'saw' | 'square' | 'triangle' | 'sine' | 'bell';

export interface Timbre {
  readonly wave: Wave;
  /** Seconds. */
  readonly attack: number;
  readonly decay: number;
  readonly release: number;
  /** The level that is left after the decay, 0 to 1. */
  readonly sustain: number;
  /** The low-pass filter falls from `bright` to `dark` (Hz) within about `decay`. */
  readonly bright: number;
  readonly dark: number;
  readonly resonance?: number;
  /** How far the two oscillators of each side lie apart, in cents. */
  readonly detune?: number;
  /** A sine an octave below, 0 to 1. */
  readonly sub?: number;
  readonly drive?: number;
}

/** Keeps filters fed in silence: numbers that have nearly died away are very slow to compute with. */
export const ALIVE = 1e-15;

export const frequencyOf = (midi: number): number => 440 * 2 ** ((midi - 69) / 12);

export function silence(seconds: number): Float32Array {
  return new Float32Array(Math.ceil(seconds * RATE));
}

export function mixIn(target: Float32Array, start: number, sound: Float32Array, gain: number): void {
  // "| 0" tells the compiler that this is a whole number, without which the loop is several times slower.
  const offset = start | 0;
  const end = Math.min(sound.length, target.length - offset) | 0;
  for (let i = offset < 0 ? -offset | 0 : 0; i < end; i++)
    target[offset + i] = (target[offset + i] ?? 0) + (sound[i] ?? 0) * gain;
}

/** A track in the centre has one buffer for both sides, which is mixed in once. */
export function mixStereo(target: Stereo, start: number, sound: Stereo, gain: number): void {
  mixIn(target.left, start, sound.left, gain);
  if (target.right !== target.left) mixIn(target.right, start, sound.right, gain);
}

/** Smooths the step of a saw wave (PolyBLEP), so that high notes don't alias. */
export function sawStep(phase: number, step: number): number {
  if (phase < step) {
    const t = phase / step;
    return t + t - t * t - 1;
  }
  if (phase > 1 - step) {
    const t = (phase - 1) / step;
    return t * t + t + t + 1;
  }
  return 0;
}

function addWave(out: Float32Array, wave: Wave, frequency: number, start: number, gain: number): void {
  const step = frequency / RATE;
  let phase = start;
  for (let i = 0; i < out.length; i++) {
    let value: number;
    if (wave === 'saw') value = 2 * phase - 1 - sawStep(phase, step);
    else if (wave === 'square') {
      const half = phase < 0.5 ? phase + 0.5 : phase - 0.5;
      value = (phase < 0.5 ? 1 : -1) + sawStep(phase, step) - sawStep(half, step);
    } else if (wave === 'triangle') value = 1 - 4 * Math.abs(phase - 0.5);
    else if (wave === 'sine') value = Math.sin(2 * Math.PI * phase);
    else {
      const strike = 1.6 * Math.exp((-5 * i) / RATE);
      value = Math.sin(2 * Math.PI * phase + strike * Math.sin(4 * Math.PI * phase));
    }
    out[i] = (out[i] ?? 0) + value * gain;
    phase += step;
    if (phase >= 1) phase -= 1;
  }
}

export type FilterKind = 'low' | 'band' | 'high';

/** A state-variable filter whose frequency is asked for every 64 samples. */
export class Filter {
  private one = 0;
  private two = 0;

  constructor(
    private readonly kind: FilterKind,
    private readonly resonance = 0.7,
  ) {}

  run(sound: Float32Array, length: number, cutoffAt: (sample: number) => number): void {
    const { kind } = this;
    const k = 1 / this.resonance;
    let { one, two } = this;
    for (let block = 0; block < length; block += 64) {
      const g = Math.tan((Math.PI * Math.min(cutoffAt(block), 18000)) / RATE);
      const a1 = 1 / (1 + g * (g + k));
      const a2 = g * a1;
      const a3 = g * a2;
      const end = Math.min(length, block + 64);
      for (let i = block; i < end; i++) {
        const input = (sound[i] ?? 0) + ALIVE;
        const rest = input - two;
        const band = a1 * one + a2 * rest;
        const low = two + a2 * one + a3 * rest;
        one = 2 * band - one;
        two = 2 * low - two;
        sound[i] = kind === 'low' ? low : kind === 'band' ? band * k : input - k * band - low;
      }
    }
    this.one = one;
    this.two = two;
  }
}

/** Filters a whole sound. */
export function filter(
  sound: Float32Array,
  kind: FilterKind,
  cutoffAt: (sample: number) => number,
  resonance?: number,
): void {
  new Filter(kind, resonance).run(sound, sound.length, cutoffAt);
}

function shape(sound: Float32Array, timbre: Timbre, seconds: number): void {
  const attack = Math.max(1, timbre.attack * RATE);
  const held = seconds * RATE;
  const fall = Math.exp(-3 / (timbre.decay * RATE));
  const end = sound.length;
  let above = 1 - timbre.sustain;
  for (let i = 0; i < end; i++) {
    let level = timbre.sustain + above;
    if (i < attack) level *= i / attack;
    else above *= fall;
    if (i > held) {
      const left = (end - i) / (end - held);
      level *= left * left;
    }
    sound[i] = (sound[i] ?? 0) * level;
  }
}

function side(timbre: Timbre, midi: number, seconds: number, turn: number): Float32Array {
  const sound = silence(seconds + timbre.release);
  const frequency = frequencyOf(midi);
  const cents = (timbre.detune ?? 0) / 1200;
  if (cents === 0) addWave(sound, timbre.wave, frequency, 0, 0.5);
  else {
    addWave(sound, timbre.wave, frequency * 2 ** (cents * turn), 0.13, 0.28);
    addWave(sound, timbre.wave, frequency * 2 ** (-cents * 0.7 * turn), 0.61, 0.28);
  }
  if (timbre.sub !== undefined) addWave(sound, 'sine', frequency / 2, 0, timbre.sub * 0.5);
  const { bright, dark, decay } = timbre;
  filter(
    sound,
    'low',
    (sample) => dark + (bright - dark) * Math.exp((-3 * sample) / (decay * RATE)),
    timbre.resonance,
  );
  const drive = timbre.drive ?? 0;
  if (drive > 0)
    for (let i = 0; i < sound.length; i++)
      sound[i] = Math.tanh((sound[i] ?? 0) * (1 + drive)) / (1 + drive / 3);
  shape(sound, timbre, seconds);
  return sound;
}

/** One note; with `detune` its two sides differ, which spreads it over the room. */
export function note(timbre: Timbre, midi: number, seconds: number): Stereo {
  const left = side(timbre, midi, seconds, 1);
  return { left, right: timbre.detune === undefined ? left : side(timbre, midi, seconds, -1.13) };
}
