/** Lyrics whose lines say when they are sung: "[01:07.25] La la". */

export interface TimedLine {
  /** Milliseconds from the track's start. */
  time: number;
  text: string;
}

/** Minutes, seconds and their fraction, which some write behind a colon. */
const STAMP = /\[(\d+):(\d+)(?:[.:](\d+))?\]/g;

/** Lines without a time are no lyrics. A refrain may stand once, with all the times at which it is sung. */
export function parseTimedLines(text: string): TimedLine[] {
  const lines = text.split(/\r?\n/).flatMap((line) => {
    const words = line.replace(STAMP, '').trim();
    return Array.from(line.matchAll(STAMP), ([, minutes, seconds, fraction = '0']) => ({
      time: Math.round((Number(minutes) * 60 + Number(`${seconds}.${fraction}`)) * 1000),
      text: words,
    }));
  });
  return lines.toSorted((a, b) => a.time - b.time);
}

/** The index of the line that is sung at a time; -1 before the first one. */
export function lineAt(lines: readonly TimedLine[], time: number): number {
  const later = lines.findIndex((line) => line.time > time);
  return (later < 0 ? lines.length : later) - 1;
}
