/** Reads timed lyrics, and tells what a singer sees of them at each moment. */

export interface SungLine {
  /** In seconds. */
  time: number;
  text: string;
}

const STAMP = /\[(\d+):(\d+)(?:[.:](\d+))?\]/g;

/** A line may have several times: a refrain stands once in the text, and is sung at each of them. */
export function parseSungLines(text: string): SungLine[] {
  return text
    .split(/\r?\n/)
    .flatMap((line) => {
      const words = line.replace(/\[[^\]]*\]/g, '').trim();
      return [...line.matchAll(STAMP)].map(([, minutes, seconds, fraction = '0']) => ({
        time: Number(minutes) * 60 + Number(`${seconds}.${fraction}`),
        text: words,
      }));
    })
    .toSorted((a, b) => a.time - b.time);
}

/** The index of the line that is sung at a time; -1 before the first one. */
export function lineAt(lines: readonly SungLine[], time: number): number {
  const later = lines.findIndex((line) => line.time > time);
  return (later < 0 ? lines.length : later) - 1;
}

const LONG_GAP = 6;
const COUNTED_SECONDS = 3;

/** The seconds to count down before the singing begins, at first and after a long gap; else 0. */
export function countdown(lines: readonly SungLine[], index: number, time: number): number {
  const current = lines[index];
  const next = lines[index + 1];
  if (!next || current?.text) return 0;
  const isLong = next.time - (current?.time ?? 0) > LONG_GAP;
  const left = next.time - time;
  return (isLong || !current) && left > 0 && left <= COUNTED_SECONDS ? Math.ceil(left) : 0;
}

const LONGEST_LINE = 8;
const LAST_LINE = 4;

/** How much of a line has been sung, from 0 to 1. */
export function sungShare(lines: readonly SungLine[], index: number, time: number): number {
  const line = lines[index];
  if (!line) return 0;
  const next = lines[index + 1];
  const length = next ? Math.min(next.time - line.time, LONGEST_LINE) : LAST_LINE;
  return Math.min(1, Math.max(0, (time - line.time) / Math.max(0.3, length)));
}
