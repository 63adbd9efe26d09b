/** What a singer sees of timed lyrics at each moment. Times are in milliseconds. */
import { clamp } from '../../../shared/clamp';
import type { TimedLine } from '../lyrics/timed-lyrics';

/** Nobody sings marks such as "[Refrain]". */
export const sungLines = (lines: readonly TimedLine[]): TimedLine[] =>
  lines.map(({ time, text }) => ({ time, text: text.replace(/\[[^\]]*\]/g, '').trim() }));

const LONG_GAP = 6000;
const COUNTED = 3000;

/** The seconds to count down before the singing begins, at first and after a long gap; else 0. */
export function countdown(lines: readonly TimedLine[], index: number, time: number): number {
  const current = lines[index];
  const next = lines[index + 1];
  if (!next || current?.text) return 0;
  const isLong = next.time - (current?.time ?? 0) > LONG_GAP;
  const left = next.time - time;
  return (isLong || !current) && left > 0 && left <= COUNTED ? Math.ceil(left / 1000) : 0;
}

const LONGEST_LINE = 8000;
const LAST_LINE = 4000;
const SHORTEST_LINE = 300;

/** How much of a line has been sung, from 0 to 1. */
export function sungShare(lines: readonly TimedLine[], index: number, time: number): number {
  const line = lines[index];
  if (!line) return 0;
  const next = lines[index + 1];
  const length = next ? Math.min(next.time - line.time, LONGEST_LINE) : LAST_LINE;
  return clamp((time - line.time) / Math.max(SHORTEST_LINE, length));
}
