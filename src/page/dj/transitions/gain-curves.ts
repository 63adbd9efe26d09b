/** Courses of gains and frequencies, laid out on the audio clock: they keep their time while the window is hidden. */
import { state } from '../../core/page';

/**
 * A value, when it is reached, and the way there from the point before: all at once, evenly, by equal ratios, or so that
 * two songs which swap places stay equally loud together.
 */
export type Point = readonly [time: number, value: number, way?: 'evenly' | 'by ratio' | 'equal power'];

const CURVE_STEPS = 64;

/** From start to end, `x` running from 0 to 1. */
function equalPower(start: number, end: number, x: number): number {
  const angle = (x * Math.PI) / 2;
  return end > start ? start + (end - start) * Math.sin(angle) : end + (start - end) * Math.cos(angle);
}

export const audioTime = () => state.audioCtx?.currentTime ?? 0;

/** Ends what was laid out; the value stays where it is. */
function hold(param: AudioParam): void {
  const { value } = param;
  param.cancelScheduledValues(0);
  param.setValueAtTime(value, audioTime());
}

export function setNow(param: AudioParam | undefined, value: number): void {
  param?.cancelScheduledValues(0);
  param?.setValueAtTime(value, audioTime());
}

/** Has a value take a course; its points' times count from `start` on the audio clock. */
export function follow(param: AudioParam | undefined, start: number, points: readonly Point[]): void {
  if (!param) return;
  hold(param);
  let [formerTime, former] = [0, param.value];
  for (const [time, value, way] of points) {
    const at = start + time;
    if (way === 'evenly') param.linearRampToValueAtTime(value, at);
    else if (way === 'by ratio') param.exponentialRampToValueAtTime(value, at);
    else if (way === 'equal power') {
      for (let step = 1; step <= CURVE_STEPS; step++) {
        const x = step / CURVE_STEPS;
        param.linearRampToValueAtTime(
          equalPower(former, value, x),
          start + formerTime + x * (time - formerTime),
        );
      }
    } else param.setValueAtTime(value, Math.max(0, at));
    formerTime = time;
    former = value;
  }
}

/** From its present value to another. */
export function moveTo(param: AudioParam | undefined, value: number, seconds: number): void {
  if (!param) return;
  const { value: present } = param;
  follow(param, audioTime(), [
    [0, present],
    [seconds, value, 'equal power'],
  ]);
}
