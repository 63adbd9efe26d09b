/** One result of a benchmark: what it measured against a baseline of the same run. */
export interface BenchRow {
  name: string;
  /** Our speed in relation to the baseline's: 0.5 means that we need twice its time. */
  ratio: number;
  /** The lowest ratio that is good enough. */
  limit: number;
}

export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
