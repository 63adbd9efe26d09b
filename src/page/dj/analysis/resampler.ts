/** Changes the sample rate of a sound that comes piece by piece, without what the new rate can't carry. */

/** How many waves of the highest frequency the filter sees on each side: more make it steeper and slower. */
const REACH = 12;
/** The highest frequency that stays, as a share of what the lower rate can carry. */
const PASSED = 0.92;

const divisor = (a: number, b: number): number => (b === 0 ? a : divisor(b, a % b));

/** A low-pass filter's weights for the samples around a moment that lies `shift` samples after the middle one. */
function weights(reach: number, cutoff: number, shift: number): Float32Array {
  const all = Float32Array.from({ length: 2 * reach }, (_, i) => {
    const distance = i + 1 - reach - shift;
    const wave = Math.PI * cutoff * distance;
    return (wave === 0 ? 1 : Math.sin(wave) / wave) * (0.5 + 0.5 * Math.cos((Math.PI * distance) / reach));
  });
  const sum = all.reduce((total, weight) => total + weight, 0);
  return all.map((weight) => weight / sum);
}

export class Resampler {
  /** The new rate's samples lie this many of the old ones apart: `step` / `parts`. */
  private readonly step: number;
  private readonly parts: number;
  private readonly reach: number;
  /** The filter for each place between two samples. */
  private readonly filters: readonly Float32Array[];
  /** What the next samples still need of the sound. */
  private rest: Float32Array;
  /** Where in `rest` the next sample lies, in parts. */
  private position: number;

  constructor(from: number, to: number) {
    const common = divisor(from, to);
    this.step = from / common;
    this.parts = to / common;
    const cutoff = PASSED * Math.min(1, to / from);
    this.reach = Math.ceil(REACH / cutoff);
    this.filters = Array.from({ length: this.parts }, (_, part) =>
      weights(this.reach, cutoff, part / this.parts),
    );
    this.rest = new Float32Array(this.reach);
    this.position = this.reach * this.parts;
  }

  /** Answers the samples that are certain by now. */
  push(piece: Float32Array): Float32Array {
    const { step, parts, reach, filters } = this;
    const sound = new Float32Array(this.rest.length + piece.length);
    sound.set(this.rest);
    sound.set(piece, this.rest.length);
    const end = (sound.length - reach) * parts;
    const samples = new Float32Array(Math.max(0, Math.ceil((end - this.position) / step)));
    for (let i = 0; i < samples.length; i++) {
      const filter = filters[this.position % parts] ?? piece;
      const first = Math.floor(this.position / parts) - reach + 1;
      let sum = 0;
      for (let k = 0; k < filter.length; k++) sum += (filter[k] ?? 0) * (sound[first + k] ?? 0);
      samples[i] = sum;
      this.position += step;
    }
    const done = Math.max(0, Math.floor(this.position / parts) - reach);
    this.rest = sound.slice(done);
    this.position -= done * parts;
    return samples;
  }

  /** Answers the last samples. */
  end(): Float32Array {
    return this.push(new Float32Array(this.reach));
  }
}
