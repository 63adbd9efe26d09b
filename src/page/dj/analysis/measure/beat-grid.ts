/** How sure a pulse is, and on which of its beats the bars begin. */
import { between } from './numbers';
import { at, felt, gridScore, type Pulse, type Stretch } from './tempo';

const BEATS_IN_BAR = 4;
/** At so many places from one beat to the next, the pulse is compared with itself. */
const PLACES = 16;

function beatsOf({ first, period }: Pulse, { to }: Stretch): number[] {
  const beats: number[] = [];
  for (let beat = first; beat < to; beat += period) beats.push(beat);
  return beats;
}

/**
 * From 0 to 1: by how much the beats stand out from what lies between them, and how many of them can be heard.
 * `strong` is an onset that few others exceed.
 */
export function confidenceOf(pulse: Pulse, stretch: Stretch, strong: number): number {
  const { onsets, from, to } = stretch;
  const feelings = felt(onsets);
  let others = 0;
  for (let place = 0; place < PLACES; place++) {
    others += gridScore(feelings, from + (place * pulse.period) / PLACES, to, pulse.period) / PLACES;
  }
  const contrast = pulse.score / Math.max(others, 0.000000001);

  const beats = beatsOf(pulse, stretch);
  const heard = beats.filter((beat) => {
    const strongest = Math.max(at(onsets, beat - 1), at(onsets, beat), at(onsets, beat + 1));
    return strongest > 0.25 * strong;
  });
  return between(contrast, 1.3, 2.5) * between(heard.length / Math.max(1, beats.length), 0.3, 0.7);
}

/** By how many beats the first bar begins after the pulse's first beat: the bass is strongest where bars begin. */
export function downbeatOf(pulse: Pulse, stretch: Stretch, bass: Float64Array): number {
  const sums = new Array<number>(BEATS_IN_BAR).fill(0);
  for (const [i, beat] of beatsOf(pulse, stretch).entries()) {
    const frame = Math.round(beat);
    const place = i % BEATS_IN_BAR;
    sums[place] = (sums[place] ?? 0) + Math.max(bass[frame] ?? 0, bass[frame + 1] ?? 0);
  }
  return sums.indexOf(Math.max(...sums));
}
