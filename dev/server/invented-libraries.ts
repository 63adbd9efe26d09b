/** Libraries that try a program's limits: very many tracks, and names that nobody would expect. */

import { isStreamName } from '../../src/shared/track-name';
import type { Playlist, Track } from './accounts';

const START = Date.UTC(2020, 0, 1) / 1000;

const first =
  'Blaue Rote Leise Laute Wilde Stille Junge Alte Ferne Nahe Helle Dunkle Warme Kalte Süße Bittere Schnelle Müde Wache Freie'.split(
    ' ',
  );
const second =
  'Füchse Wellen Sterne Straßen Gärten Möwen Lichter Brücken Wolken Funken Pferde Inseln Türme Wälder Schatten Boote Spiegel Züge Uhren Briefe Farben Steine Träume Dächer Flüsse'.split(
    ' ',
  );
const moods =
  'Morgen Abend Sommer Winter Regen Sonnen Mond Meer Berg Stadt Wander Tanz Herz Feuer Traum Silber Gold Nebel Frühlings Herbst'.split(
    ' ',
  );
const things = 'lied reise licht wind tag nacht weg brief spiel klang bild glück zeit blick raum'.split(' ');

const at = (words: readonly string[], index: number): string => words[index % words.length] ?? '';

/** Up to 140,000 tracks of 500 artists, no name twice, the same ones every time. */
export function inventedTracks(count: number): Track[] {
  return Array.from({ length: count }, (_, index) => {
    const artist = index % 500;
    const title = Math.floor(index / 500) + artist * 7;
    const artistName = `${at(first, artist)} ${at(second, Math.floor(artist / first.length))}`;
    return {
      name: `${artistName} - ${at(moods, title)}${at(things, Math.floor(title / moods.length))}.mp3`,
      modified: START + index * 3600,
      size_mb: 3 + (index % 70) / 10,
      duration_s: 140 + ((index * 37) % 200),
    };
  });
}

const hostileNames = [
  '<img src=x onerror="document.title=1"> - <script>document.title=1</script>.mp3',
  '"Gänsefüßchen" & \'Apostroph\' - Er sagte "Hallo";\'); alert(1);//.mp3',
  `Ein Name ohne Ende - ${'sehr '.repeat(56)}lang.mp3`,
  `${'Donaudampfschifffahrt'.repeat(14)}.mp3`,
  'نجوم المدينة - أغنية البحر الطويلة.mp3',
  'כוכבי הלילה (Live) - שיר 123.flac',
  'Umkehr - \u202Eesrever\u202C 3pm.mp3',
  '👩‍👩‍👧‍👦🎸 - 🔥🔥🏳️‍🌈🔥.mp3',
  'Links/Rechts - Auf\\Ab/../Quer.mp3',
  '../../../etc/passwd.mp3',
  '100 % Liebe - 50%25 Rabatt %2F %zz ?token=#.mp3',
  '{0} - $1 {{2}} %s.mp3',
  'Z͑ͫ̓ͪ̂ͫ̽͏̴̙̤̞͉͚a̴͛l̵̛g̷̈o̸͝ - T̶̈́ũ̴r̵̽m̶͊.mp3',
  '夜行列車 - 終わらない歌と長い長い長い旅.mp3',
  'constructor.mp3',
  '__proto__.mp3',
  ' - .mp3',
  'Zeile\nUmbruch - Tabu\tlator.mp3',
  'Punkt. Punkt.mp3.mp3 - v1.0.wav',
  'Strom - Ohne Kennung.ytstream~',
];

export const hostileTracks = (): Track[] =>
  hostileNames.map((name, index) => ({
    name,
    modified: START + index * 86_400,
    size_mb: isStreamName(name) ? null : 4.2,
    duration_s: 20,
  }));

export const hostilePlaylists = (): Map<string, Playlist> =>
  new Map(
    [
      'Favoriten',
      '__proto__',
      '<h1>Groß</h1>',
      'A/B & C?#%',
      'قائمة 🎧',
      `Lang${' und länger'.repeat(25)}`,
    ].map((name, index) => [name, { tracks: hostileNames.slice(index), isPublic: index % 2 === 1 }]),
  );
