/** Values over the frames of a sound. Ranges include both ends, and less where the sound ends. */
import { clamp } from '../../../shared/clamp';

export class Curve {
  constructor(private readonly values: Float64Array) {}

  /** The nearest frame's value before the start and after the end. */
  at(frame: number): number {
    return this.values[clamp(frame, 0, this.values.length - 1)] ?? 0;
  }

  /** The highest value, never below 0. */
  max(first: number, last: number): number {
    return this.range(first, last).reduce((highest, value) => Math.max(highest, value), 0);
  }

  min(first: number, last: number): number {
    const range = this.range(first, last);
    return range.reduce((lowest, value) => Math.min(lowest, value), range[0] ?? 0);
  }

  mean(first: number, last: number): number {
    const range = this.range(first, last);
    return range.reduce((sum, value) => sum + value, 0) / Math.max(1, range.length);
  }

  /** By how much each frame is above the one before it; 0 where it falls. */
  rises(): Curve {
    const { values } = this;
    return new Curve(values.map((value, frame) => Math.max(0, value - (values[frame - 1] ?? value))));
  }

  private range(first: number, last: number): Float64Array {
    return this.values.subarray(Math.max(0, first), Math.max(0, last + 1));
  }
}
