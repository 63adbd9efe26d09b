import { expect, it } from 'vitest';
import { lineAt, parseTimedLines } from './timed-lyrics';

it.each([
  ['Windows line ends', '[01:02.50] Eins\r\n[1:03]Zwei\r\n', ['62500 Eins', '63000 Zwei']],
  ['a colon before the fraction', '[00:12:34]Eins', ['12340 Eins']],
  ['a refrain', '[1:10.00][0:20.00] Refrain\n[0:30]', ['20000 Refrain', '30000 ', '70000 Refrain']],
  ['lines without a time', '[ar:Band]\n[by:1:2]\n\nohne\n[Chor]\n[0:01][Chor] mit', ['1000 [Chor] mit']],
  ['other signs for times', '(0:01) Eins\n[0:02,50] Zwei\n[0:1:2:3] Drei', []],
])('reads %s', (_, text, lines) => {
  expect(parseTimedLines(text).map((line) => `${line.time} ${line.text}`)).toEqual(lines);
});

it('finds the line of a moment', () => {
  const lines = parseTimedLines('[0:01]a\n[0:02]b');
  expect([0, 1000, 1999, 2000, 9000].map((time) => lineAt(lines, time))).toEqual([-1, 0, 0, 1, 1]);
});
