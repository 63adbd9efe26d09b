// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { firstArtist, rel } from './feed-texts';

it.each([
  ['Wellen & Wolken', 'Wellen'],
  ['Feather feat. Anna', 'Feather'],
  ['Trio ft Anna, Ben', 'Trio'],
  ['Apache x Luna', 'Apache'],
  ['Kleine Nora X & Billy', 'Kleine Nora X'],
  ['Doktor X', 'Doktor X'],
  [' , & ', ' , & '],
  ['Äft', 'Äft'],
])('finds the first artist of "%s"', (text, artist) => {
  expect(firstArtist(text)).toBe(artist);
});

it.each([
  ['2026-03-02', 'erscheint bald'],
  ['2026-03-01', 'heute'],
  ['2026-02-28', 'gestern'],
  ['2026-02-23', 'vor 6 Tagen'],
  ['2026-02-22', '22.02.'],
  ['2025-03-02', '02.03.'],
  ['2025-03-01', '2025'],
  ['1999', '1999'],
  ['0000-00-00', ''],
])('says of a release on %s at any hour of the day: %s', (date, text) => {
  for (const hour of [0, 23]) expect(rel(date, new Date(2026, 2, 1, hour, 59))).toBe(text);
});
