import { describe, expect, it } from 'vitest';
import { isStreamName, isTrackName, splitArtistTitle, streamName, stripExt, videoIdOf } from './track-name';

describe('what a name tells', () => {
  it.each([
    ['Ada - Song.MP3', 'file', 'Ada', 'Song'],
    ['Ada - Song.ytstream~', 'stream', 'Ada', 'Song'],
    ['Ada - Song - Live.wav.ytstream~a_B-9', 'stream', 'Ada', 'Song - Live.wav'],
    ['Mr. X - Nr. 5', 'no track', 'Mr. X', 'Nr. 5'],
    [' - Song.ogg', 'file', '', ' - Song.ogg'],
    ['Song.mp3.txt', 'no track', '', 'Song.mp3.txt'],
    [undefined, 'no track', '', ''],
  ])('%s', (name, kind, artist, title) => {
    expect(splitArtistTitle(name)).toEqual({ artist, title });
    expect(stripExt(name)).toBe(artist ? `${artist} - ${title}` : title);
    expect([isTrackName(name), isStreamName(name)]).toEqual([kind !== 'no track', kind === 'stream']);
  });
});

it.each([
  ['', 'Song', undefined, 'Song.ytstream~'],
  ['A', 'B', 'x_-9', 'A - B.ytstream~x_-9'],
  ['Duo/Trio', ' Wer??: ', '', 'Duo Trio -  Wer.ytstream~'],
  ['Mr. X', 'Nr. 5', undefined, 'Mr. X - Nr. 5.ytstream~'],
])('names the stream of "%s" and "%s"', (artist, title, videoId, name) => {
  expect(streamName(artist, title, videoId)).toBe(name);
  expect(videoIdOf(name)).toBe(videoId ?? '');
});

it('knows no video of a file', () => {
  expect([videoIdOf('A - B.mp3'), videoIdOf(null)]).toEqual(['', '']);
});
