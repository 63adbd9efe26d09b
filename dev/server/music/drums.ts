/** The drum kits: each drum is made once for a song and then only mixed in. */
import { randomFrom } from './random';
import { type FilterKind, filter, mixIn, RATE, type Stereo, silence } from './synth';

/**
 * Drum sounds are computed from sine sweeps and seeded noise. drumKit starts it all: it takes mono
 * sounds from the generators, mixes them into one where a drum has several parts, then spreads the
 * result over two sides. Nothing is kept between calls, and the record it returns has one entry
 * for each name here.
 */
export type Drum =
  | 'kick'
  | 'snare'
  | 'clap'
  | 'rim'
  | 'hat'
  | 'openHat'
  | 'shaker'
  | 'ride'
  | 'crash'
  | 'tom'
  | 'riser'
  | 'impact';

export interface KickSound {
  /** The note that it falls to, in Hz. */
  readonly body: number;
  /** How long it rings, in seconds. */
  readonly length: number;
  /** 0 soft, 1 hard. */
  readonly click: number;
}

function kick({ body, length, click }: KickSound): Float32Array {
  const sound = silence(length * 1.6);
  let phase = 0;
  for (let i = 0; i < sound.length; i++) {
    const time = i / RATE;
    // Phase counts cycles and is summed sample by sample, so the pitch can fall without jumps in
    // the wave. With body 50 and click 1 it starts at 1140 Hz; the click's share dies within
    // milliseconds, the 190 Hz sweep more slowly.
    phase += (body + 190 * Math.exp(-time * 42) + 900 * click * Math.exp(-time * 420)) / RATE;
    // Ramps at both ends keep the cut edges from clicking. At `length` seconds the decay has
    // reached about 4%, and the buffer runs on to 1.6 times that.
    const level =
      Math.min(1, i / 20) * Math.exp((-3.2 * time) / length) * Math.min(1, (sound.length - i) / 800);
    sound[i] = Math.tanh(Math.sin(2 * Math.PI * phase) * (1.5 + click)) * level;
  }
  return sound;
}

function noise(seconds: number, seed: string, kind: FilterKind, cutoff: number, fall: number): Float32Array {
  const random = randomFrom(seed);
  const sound = silence(seconds);
  for (let i = 0; i < sound.length; i++) sound[i] = random() * 2 - 1;
  filter(sound, kind, () => cutoff, 0.8);
  // The factor for one sample, so that the level drops to about 37% after `fall` seconds.
  const step = Math.exp(-1 / (fall * RATE));
  let level = 1;
  for (let i = 0; i < sound.length; i++) {
    sound[i] = (sound[i] ?? 0) * level * Math.min(1, (sound.length - i) / 200);
    level *= step;
  }
  return sound;
}

function tone(from: number, to: number, fall: number): Float32Array {
  // After six times `fall` the tone is down to about 0.25%, so little is cut off.
  const sound = silence(fall * 6);
  let phase = 0;
  for (let i = 0; i < sound.length; i++) {
    const time = i / RATE;
    phase += (to + (from - to) * Math.exp(-time * 30)) / RATE;
    sound[i] = Math.sin(2 * Math.PI * phase) * Math.exp(-time / fall) * Math.min(1, (sound.length - i) / 200);
  }
  return sound;
}

function layered(...layers: readonly (readonly [sound: Float32Array, gain: number, seconds?: number])[]) {
  // A layer without a start time begins at 0. The sum lasts until the latest end; at least one
  // layer is needed, or the length would be invalid.
  const ends = layers.map(([sound, , seconds = 0]) => sound.length + Math.round(seconds * RATE));
  const sum = new Float32Array(Math.max(...ends));
  for (const [sound, gain, seconds = 0] of layers) mixIn(sum, Math.round(seconds * RATE), sound, gain);
  return sum;
}

/**
 * Both sides are the same array, so a change to one changes the other.
 */
const centre = (sound: Float32Array): Stereo => ({ left: sound, right: sound });

/** Left (-1) to right (1). */
function placed(sound: Float32Array, side: number): Stereo {
  // Only the far side gets softer: at 0.25 the left has gain 0.75 and the right stays at 1.
  return {
    left: layered([sound, Math.min(1, 1 - side)]),
    right: layered([sound, Math.min(1, 1 + side)]),
  };
}

/** Two different noises, one a side, fill the whole width. */
const wide = (make: (seed: string) => Float32Array): Stereo => ({ left: make('left'), right: make('right') });

/** Noise that climbs and swells until the drop. */
function riser(seconds: number, seed: string): Float32Array {
  const random = randomFrom(seed);
  const sound = silence(seconds);
  for (let i = 0; i < sound.length; i++) sound[i] = (random() * 2 - 1) * (i / sound.length) ** 2;
  // The cutoff climbs evenly in pitch: 300 Hz at first, 1500 halfway, near 7500 at the end.
  filter(sound, 'band', (sample) => 300 * 25 ** (sample / sound.length), 1.6);
  return sound;
}

export function drumKit(kickSound: KickSound, buildSeconds: number): Record<Drum, Stereo> {
  // Three bursts, 11 ms apart, of which the last rings longest. The snare mixes in a quarter of
  // this sound too.
  const clap = layered(
    [noise(0.02, 'clap 1', 'band', 1400, 0.006), 1.2],
    [noise(0.02, 'clap 2', 'band', 1500, 0.006), 1.2, 0.011],
    [noise(0.3, 'clap 3', 'band', 1350, 0.06), 1.4, 0.022],
  );
  return {
    kick: centre(kick(kickSound)),
    snare: centre(
      layered([tone(330, 185, 0.055), 0.7], [noise(0.32, 'snare', 'high', 1700, 0.06), 0.5], [clap, 0.25]),
    ),
    clap: centre(clap),
    rim: placed(layered([tone(1700, 820, 0.012), 0.7], [noise(0.05, 'rim', 'band', 3000, 0.01), 0.5]), 0.35),
    hat: placed(noise(0.09, 'hat', 'high', 8200, 0.017), 0.25),
    openHat: placed(noise(0.34, 'open hat', 'high', 7400, 0.09), 0.25),
    shaker: placed(noise(0.1, 'shaker', 'band', 6200, 0.028), -0.5),
    ride: placed(
      layered([noise(0.5, 'ride', 'high', 6500, 0.14), 0.5], [tone(5200, 5200, 0.08), 0.08]),
      -0.4,
    ),
    crash: wide((seed) => noise(2.4, `crash ${seed}`, 'high', 4300, 0.55)),
    tom: placed(tone(260, 110, 0.11), -0.3),
    riser: wide((seed) => riser(buildSeconds, `riser ${seed}`)),
    impact: centre(layered([tone(120, 38, 0.4), 0.9], [noise(1.2, 'impact', 'low', 420, 0.3), 0.9])),
  };
}
