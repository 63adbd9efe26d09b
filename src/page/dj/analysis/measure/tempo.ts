/** Finds the pulse of a track: first roughly, then to a hundredth of a beat a minute. */

/** Onsets of a track, where to listen in them, and how many there are in a second. */
export interface Stretch {
  onsets: Float64Array;
  from: number;
  to: number;
  pace: number;
}

export interface Pulse {
  bpm: number;
  /** In frames: the stretch's first beat, and the way from one beat to the next. */
  first: number;
  period: number;
  /** The sum of what is felt on the beats. */
  score: number;
}

const SLOWEST = 60;
const FASTEST = 200;
/** The tempo that most songs are near to; those far from it need a clearer pulse. */
const USUAL = 120;
/** A winner outside is taken for half or double of the tempo that is counted. */
const SLOWEST_COUNTED = 85;
const FASTEST_COUNTED = 170;
/** In seconds. The rough search judges such pieces alone, so that a tempo that is slightly off still fits. */
const PIECE = 10;

/** Between two frames there is something of both; nothing before the first and after the last one. */
export function at(values: Float64Array, frame: number): number {
  const whole = Math.floor(frame);
  const part = frame - whole;
  return (values[whole] ?? 0) * (1 - part) + (values[whole + 1] ?? 0) * part;
}

/** What a pulse finds on its beats and, at half the weight, between them, in its best position. */
function bestMean(onsets: Float64Array, from: number, to: number, period: number): number {
  let best = 0;
  for (let phase = 0; phase < period; phase++) {
    let sum = 0;
    let beats = 0;
    for (let beat = from + phase; beat + period / 2 < to; beat += period) {
      sum += at(onsets, beat) + 0.5 * at(onsets, beat + period / 2);
      beats++;
    }
    best = Math.max(best, sum / Math.max(1, beats));
  }
  return best;
}

/** Undefined when no pulse can be felt. */
function roughTempo({ onsets, from, to, pace }: Stretch): number | undefined {
  const length = Math.round(PIECE * pace);
  let found: number | undefined;
  let best = 0;
  for (let bpm = SLOWEST; bpm <= FASTEST; bpm *= 1.01) {
    let sum = 0;
    let pieces = 0;
    for (let start = from; start + length <= to; start += length) {
      sum += bestMean(onsets, start, start + length, (pace * 60) / bpm);
      pieces++;
    }
    const score = (sum / pieces) * Math.exp(-0.5 * (Math.log2(bpm / USUAL) / 0.9) ** 2);
    if (score > best) [best, found] = [score, bpm];
  }
  while (found && found < SLOWEST_COUNTED) found *= 2;
  while (found && found > FASTEST_COUNTED) found /= 2;
  return found;
}

/** Each onset with something of its neighbours: beats between two frames then count in full. */
export const felt = (onsets: Float64Array): Float64Array =>
  onsets.map((onset, i) => onset + 0.4 * ((onsets[i - 1] ?? 0) + (onsets[i + 1] ?? 0)));

/** What is felt on all beats of a grid. */
export function gridScore(feelings: Float64Array, first: number, to: number, period: number): number {
  let score = 0;
  for (let beat = first; beat < to; beat += period) score += at(feelings, beat);
  return score;
}

/** Looks for a better pulse around a tempo: the tempo may change by the share `reach`, in so many steps. */
function refined(
  { onsets, from, to, pace }: Stretch,
  around: Pulse,
  { reach, tempos, step }: { reach: number; tempos: number; step: number },
): Pulse {
  const feelings = felt(onsets);
  let best = around;
  for (let i = 0; i < tempos; i++) {
    const bpm = around.bpm * (1 - reach + (2 * reach * i) / (tempos - 1));
    const period = (pace * 60) / bpm;
    for (let phase = 0; phase < period; phase += step) {
      const score = gridScore(feelings, from + phase, to, period);
      if (score > best.score) best = { bpm, first: from + phase, period, score };
    }
  }
  return best;
}

export function pulseOf(stretch: Stretch): Pulse | undefined {
  const bpm = roughTempo(stretch);
  if (!bpm) return undefined;
  const rough = { bpm, first: stretch.from, period: (stretch.pace * 60) / bpm, score: -1 };
  const near = refined(stretch, rough, { reach: 0.02, tempos: 81, step: 1 });
  return refined(stretch, near, { reach: 0.0015, tempos: 31, step: 0.25 });
}
