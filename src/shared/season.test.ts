import { expect, it } from 'vitest';
import { currentSeason } from './season';

const seasonOn = (day: string, stored: Record<string, string> = {}) =>
  currentSeason((key) => stored[key] ?? null, new Date(`${day}T13:00`));

it.each([
  ['2026-10-14', null],
  ['2026-10-15', 'halloween'],
  ['2026-11-02', 'halloween'],
  ['2026-11-03', null],
  ['2026-12-27', 'xmas'],
  ['2026-12-28', 'silvester'],
  ['2027-01-01', 'silvester'],
  ['2027-01-02', null],
  // Around Easter Sunday: an early one, a late one, and one with the change of clocks before it
  ['2008-03-15', null],
  ['2008-03-16', 'ostern'],
  ['2038-04-26', 'ostern'],
  ['2038-04-27', null],
  ['2026-03-28', null],
  ['2026-03-29', 'ostern'],
])('on %s the season is %s', (day, season) => {
  expect(seasonOn(day)).toBe(season);
});

const preset = (mode: string, until: number | null = null) => ({
  kavoron_season_server: JSON.stringify({ mode, until }),
});

it.each([
  ['the administrator chose one', preset('ostern'), 'ostern'],
  ['the administrator chose none', preset('none'), null],
  ['the choice is over', preset('ostern', Date.parse('2026-12-23') / 1000), 'xmas'],
  ['the stored choice is broken', { kavoron_season_server: '{"mode' }, 'xmas'],
  ['a preview runs', { ...preset('ostern'), kavoron_season_preview: 'halloween' }, 'halloween'],
  ['a preview of none runs', { ...preset('ostern'), kavoron_season_preview: 'none' }, null],
  ['the user wants none', { kavoron_season: 'off', kavoron_season_preview: 'halloween' }, null],
])('on Christmas Eve, when %s', (_, stored, season) => {
  expect(seasonOn('2026-12-24', stored as Record<string, string>)).toBe(season);
});
