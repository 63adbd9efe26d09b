// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { formatDuration, splitSongName } from './on-air-parts';
import { readWebsite } from './website';

// The ending goes first, since the video id in brackets is looked for at the very end of what
// remains. The first separator splits, so "Artist - Title – Live" keeps its second dash in the
// title. In " - Title - Mix" it stands at 0, so nothing is split off and the name stays untrimmed.
it.each([
  ['Artist - Title.mp3', 'Artist', 'Title'],
  ['Artist — Title [abcdefghijk].webm', 'Artist', 'Title'],
  ['Artist – Title.ytstream~', 'Artist', 'Title'],
  ['Artist - Title – Live.ytstream~a_b-c', 'Artist', 'Title – Live'],
  ['Title only.FLAC', '', 'Title only'],
  ['Artist-Title.mp3', '', 'Artist-Title'],
  [' - Title - Mix', '', ' - Title - Mix'],
  ['', '', ''],
])('reads artist and title from %j', (name, artist, title) => {
  expect(splitSongName(name)).toEqual({ artist, title });
});

// Fractions are cut off, not rounded; 3725 leaves 125 seconds after the hour, hence 2 minutes and
// a padded 05.
it.each([
  [75, '1:15'],
  [59.9, '0:59'],
  [3600, '1:00:00'],
  [3725, '1:02:05'],
  [-5, '0:00'],
  [undefined, '0:00'],
])('writes %d seconds as %s', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text);
});

// An entry with undefined expects no address, but still its text as typed.
it.each([
  ['https://dj.example/sets/', 'https://dj.example/sets/', 'dj.example/sets'],
  [' dj.example:8080 ', 'https://dj.example:8080/', 'dj.example:8080'],
  ['javascript:alert(document.domain)', undefined, 'javascript:alert(document.domain)'],
  ['javascript://dj.example/%0aalert(1)', undefined, 'javascript://dj.example/%0aalert(1)'],
  ['mailto:me@dj.example', undefined, 'mailto:me@dj.example'],
  ['http://', undefined, 'http://'],
  ['bald wieder da', undefined, 'bald wieder da'],
])('links the website %j only where the browser may go', (typed, address, text) => {
  expect(readWebsite(typed)).toEqual({ ...(address && { address }), text });
});
