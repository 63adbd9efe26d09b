// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { S } from './stream-names';

it.each([
  ['', 'Song', undefined, 'Song.ytstream~', 'Song'],
  ['A', 'B', 'x', 'A - B.ytstream~x', 'A - B'],
  ['Duo/Trio', ' Wer??: ', '', 'Duo Trio -  Wer.ytstream~', 'Duo Trio -  Wer'],
  ['Mr. X', 'Nr. 5', 'a.b', 'Mr. X - Nr. 5.ytstream~a.b', 'Mr. X - Nr. 5'],
])('names the stream of "%s", "%s" and takes the name apart', (artist, title, vid, name, text) => {
  expect(S.name(artist, title, vid)).toBe(name);
  expect([S.disp(name), S.vid(name), S.is(name)]).toEqual([text, vid ?? '', true]);
});

it.each([
  ['A - B.mp3', 'A - B'],
  ['Ohne Endung', 'Ohne Endung'],
  ['Punkt.', 'Punkt.'],
  [null, ''],
])('reads the file name "%s"', (name, text) => {
  expect([S.disp(name), S.vid(name), S.is(name)]).toEqual([text, '', false]);
});
