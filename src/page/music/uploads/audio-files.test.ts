import { expect, it } from 'vitest';
import { isAudioFile, songFromFileName } from './audio-files';

it.each([
  ['Nova_Kid - Lights Out.mp3', 'Nova Kid', 'Lights Out'],
  ['A – B – C.wav', 'A', 'B – C'],
  ['Best_Band_-_Song.mp3', 'Best Band', 'Song'],
  ['demo-take2.flac', '', 'demo-take2'],
  ['01 - Eins.wav', '', 'Eins'],
  ['02 – Band - Zwei.wav', 'Band', 'Zwei'],
  ['.mp3', '', ''],
])('reads artist and title from %s', (name, artist, title) => {
  expect(songFromFileName(name)).toEqual({ artist, title });
});

it('knows songs by their endings', () => {
  const names = [
    'a.MP3',
    'b.aiff',
    'c.dsf',
    'A - B.ytstream~x_-1',
    'd.mp3.txt',
    'mp3',
    'e.mp4',
    'f.ytstream~?',
  ];
  expect(names.filter((name) => isAudioFile({ name }))).toEqual(names.slice(0, 4));
});
