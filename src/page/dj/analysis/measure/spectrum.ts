/** Fourier transform of a fixed length, which must be a power of two. */

export class Spectrum {
  private readonly cosines: Float64Array;
  private readonly sines: Float64Array;
  /** Where each value goes before the first step: its index with the bits in reverse order. */
  private readonly order: Uint32Array;

  constructor(private readonly size: number) {
    const turn = (i: number) => (2 * Math.PI * i) / size;
    this.cosines = Float64Array.from({ length: size / 2 }, (_, i) => Math.cos(turn(i)));
    this.sines = Float64Array.from({ length: size / 2 }, (_, i) => Math.sin(turn(i)));
    this.order = new Uint32Array(size);
    for (let i = 1; i < size; i++) {
      this.order[i] = ((this.order[i >> 1] ?? 0) >> 1) | (i & 1 ? size / 2 : 0);
    }
  }

  /** Transforms in place. */
  transform(real: Float64Array, imaginary: Float64Array): void {
    const { size, cosines, sines } = this;
    this.reorder(real);
    this.reorder(imaginary);
    for (let half = 1; half < size; half *= 2) {
      const stride = size / half / 2;
      for (let start = 0; start < size; start += 2 * half) {
        for (let i = 0; i < half; i++) {
          const upper = start + i;
          const lower = upper + half;
          const cosine = cosines[i * stride] ?? 0;
          const sine = sines[i * stride] ?? 0;
          const x = real[lower] ?? 0;
          const y = imaginary[lower] ?? 0;
          const turnedX = x * cosine + y * sine;
          const turnedY = y * cosine - x * sine;
          const upperX = real[upper] ?? 0;
          const upperY = imaginary[upper] ?? 0;
          real[lower] = upperX - turnedX;
          imaginary[lower] = upperY - turnedY;
          real[upper] = upperX + turnedX;
          imaginary[upper] = upperY + turnedY;
        }
      }
    }
  }

  private reorder(values: Float64Array): void {
    for (let i = 0; i < this.size; i++) {
      const other = this.order[i] ?? 0;
      if (other <= i) continue;
      const value = values[i] ?? 0;
      values[i] = values[other] ?? 0;
      values[other] = value;
    }
  }
}
