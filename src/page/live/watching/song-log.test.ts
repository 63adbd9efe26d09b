import { expect, it } from 'vitest';
import { entryAt } from './song-log';

it.each([
  ['the song before one that has just begun', 109.5, 'a'],
  ['a song that has begun a second ago', 111, 'b'],
  ['the newest song, however long it lasts', 9000, 'c'],
  ['the first song before the log begins', 5, 'a'],
])('shows %s', (_, moment, file) => {
  const log = [100, 110, 120].map((at, index) => ({ at, track: { file: 'abc'.charAt(index), title: '' } }));
  expect(entryAt(log, moment * 1000)?.track?.file).toBe(file);
});
