/** The sound's levels in short frames, from which all but the key is measured. */

/** Samples of a frame at `SR`; at other rates it lasts as long. */
const FRAME = 256;
/** The analysis's sample rate: enough for tempo and loudness, and small in memory. */
export const SR = 11_025;

/** Root mean squares of each frame. */
export interface SoundFrames {
  /** Samples in a frame, and frames in a second. */
  hop: number;
  pace: number;
  count: number;
  all: Float64Array;
  /** Below 150 Hz. */
  low: Float64Array;
  /** Above 2,500 Hz. */
  high: Float64Array;
  /** Below 100 Hz, with less of what lies above. */
  kick: Float64Array;
}

/** How much a simple low-pass filter keeps of its last value. */
const inertia = (cutoff: number, rate: number) => Math.exp((-2 * Math.PI * cutoff) / rate);

export function framesOf(samples: Float32Array, rate: number): SoundFrames {
  const hop = Math.round((FRAME * rate) / SR);
  const count = Math.floor(samples.length / hop);
  const track = () => new Float64Array(count);
  const frames = { hop, pace: rate / hop, count, all: track(), low: track(), high: track(), kick: track() };

  const slow = inertia(150, rate);
  const quick = inertia(2500, rate);
  const deep = inertia(100, rate);
  let [bass, body, thump, kick] = [0, 0, 0, 0];
  for (let frame = 0; frame < count; frame++) {
    let [allPower, lowPower, highPower, kickPower] = [0, 0, 0, 0];
    const end = (frame + 1) * hop;
    for (let i = frame * hop; i < end; i++) {
      const sample = samples[i] ?? 0;
      bass = slow * bass + (1 - slow) * sample;
      body = quick * body + (1 - quick) * sample;
      thump = deep * thump + (1 - deep) * sample;
      kick = deep * kick + (1 - deep) * thump;
      const bright = sample - body;
      allPower += sample * sample;
      lowPower += bass * bass;
      highPower += bright * bright;
      kickPower += kick * kick;
    }
    frames.all[frame] = Math.sqrt(allPower / hop);
    frames.low[frame] = Math.sqrt(lowPower / hop);
    frames.high[frame] = Math.sqrt(highPower / hop);
    frames.kick[frame] = Math.sqrt(kickPower / hop);
  }
  return frames;
}
