import { expect, it } from 'vitest';
import { lineAt, parseTimedLines } from '../lyrics/timed-lyrics';
import { countdown, sungLines, sungShare } from './sung-lines';

const lines = sungLines(
  parseTimedLines('[0:10]Eins\n[0:13]Zwei [Chor]\n[0:30][Gitarre]\n[0:40]Drei\n[0:60]\n[0:65]Vier'),
);

it('leaves out what nobody sings', () => {
  expect(lines.map(({ text }) => text)).toEqual(['Eins', 'Zwei', '', 'Drei', '', 'Vier']);
});

it.each([
  [6.9, 0],
  [7, 3],
  [8.5, 2],
  [9, 1],
  [10, 0],
  [11, 0],
  [36.9, 0],
  [37, 3],
  [39.9, 1],
  // Five seconds without singing are no gap.
  [63, 0],
  [70, 0],
])('at %d s it counts %d seconds down to the next line', (time, dots) => {
  expect(countdown(lines, lineAt(lines, time * 1000), time * 1000)).toBe(dots);
});

it.each([
  ['a line lasts until the next one', 11.5, 0.5],
  ['but for 8 seconds at most', 17, 0.5],
  ['and stays full after that', 25, 1],
  ['the last one lasts 4 seconds', 66, 0.25],
  ['before the first there is none', 3, 0],
])('the wipe: %s', (_, time, share) => {
  expect(sungShare(lines, lineAt(lines, time * 1000), time * 1000)).toBeCloseTo(share);
});
