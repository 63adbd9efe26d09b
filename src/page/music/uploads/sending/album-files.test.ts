import { expect, it } from 'vitest';
import { albumFromFiles, songOfAlbum } from './album-files';

it.each([
  ['01 - Intro.mp3', '', 'Intro'],
  ['CD2 - 05. Finale.flac', '', 'Finale'],
  ['02 - Nachts Vol. 2.mp3', '', 'Nachts Vol. 2'],
  ['Band - Lied.wav', 'Band', 'Lied'],
  ['07. Best_Band - Lied - live.wav', 'Best Band', 'Lied - live'],
  ['7 Sommer.mp3', '', '7 Sommer'],
  ['05.mp3', '', '05'],
])('reads artist and title of a song of an album from %s', (file, artist, title) => {
  expect(songOfAlbum(file)).toEqual({ artist, title });
});

it('sorts songs by their numbers, of the first fifty files', () => {
  const files = [
    '10 Anfang.mp3',
    '9 Zug.mp3',
    ...Array.from({ length: 49 }, (_, index) => `${index + 20}.mp3`),
  ];
  const songs = albumFromFiles(files.map((name) => new File([], name)));
  expect(songs.map(({ title }) => title).slice(0, 3)).toEqual(['9 Zug', '10 Anfang', '20']);
  expect(songs).toHaveLength(50);
});
