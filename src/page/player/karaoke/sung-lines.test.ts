import { describe, expect, it } from 'vitest';
import { countdown, lineAt, parseSungLines, sungShare } from './sung-lines';

describe('timed lyrics', () => {
  it.each([
    ['[0:12.50]Hello', [[12.5, 'Hello']]],
    [
      '[1:10.00][0:20.00] Refrain\r\n[0:30.00]',
      [
        [20, 'Refrain'],
        [30, ''],
        [70, 'Refrain'],
      ],
    ],
    ['[0:05:30]Doppelpunkt [Chor]', [[5.3, 'Doppelpunkt']]],
    ['[ar:Velvet Tramline]\n[by:1:2]\nohne Zeit', []],
  ])('reads %j', (text, lines) => {
    expect(parseSungLines(text).map(({ time, text }) => [time, text])).toEqual(lines);
  });
});

const lines = parseSungLines('[0:10]Eins\n[0:13]Zwei\n[0:30]\n[0:40]Drei\n[0:60]\n[0:65]Vier');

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
  expect(countdown(lines, lineAt(lines, time), time)).toBe(dots);
});

it.each([
  ['a line lasts until the next one', 11.5, 0.5],
  ['but for 8 seconds at most', 17, 0.5],
  ['and stays full after that', 25, 1],
  ['the last one lasts 4 seconds', 66, 0.25],
  ['before the first there is none', 3, 0],
])('the wipe: %s', (_, time, share) => {
  expect(sungShare(lines, lineAt(lines, time), time)).toBeCloseTo(share);
});
