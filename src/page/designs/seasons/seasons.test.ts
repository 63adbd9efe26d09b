// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import type { Seasons } from '../../facades/designs';
import { settingsPage } from '../../frame/settings/settings-pages';
import { startSeasons } from './seasons';

const root = document.documentElement;
const shown = () => [...root.classList].filter((name) => name.startsWith('season-'));
const look = (season: string) => [`season-${season}`, 'season-on', 'season-colors'];
let seasons: Seasons;

beforeAll(() => {
  vi.useFakeTimers({ now: new Date('2027-12-05T12:00') });
  openEmptyPage();
  provide(page, { request: answerWith() });
  startSeasons();
  seasons = window.KavoronSeason as Seasons;
});
beforeEach(() => {
  localStorage.clear();
  seasons.apply();
});

const answer = async (preset: object) => {
  provide(page, { request: answerWith(() => preset) });
  await seasons.fetchServer();
};

it('follows the administrators at once, until their choice ends, and keeps it while the server is away', async () => {
  expect(shown()).toEqual(look('xmas'));
  await answer({ ok: true, mode: 'ostern', until: 0, more: 1 });
  expect(shown().toSorted()).toEqual(look('ostern').toSorted());
  expect(localStorage['kavoron_season_server']).toBe('{"mode":"ostern","until":null}');
  await answer({ ok: false, mode: 'none' });
  provide(page, { request: () => Promise.reject(new Error('Offline')) });
  await seasons.fetchServer();
  expect(seasons.current()).toBe('ostern');

  await answer({ ok: true, mode: 'none', until: Date.now() / 1000 + 60 });
  expect(shown()).toEqual([]);
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  expect(seasons.current()).toBe('xmas');
  expect(shown()).toContain('season-xmas');
});

it("obeys the user's switch before everybody else, and tells other devices of it only when it is turned here", () => {
  let told = 0;
  window.addEventListener('kavoron-design-changed', () => told++);
  seasons.preview('halloween');
  expect(shown()).toContain('season-halloween');
  seasons.set({ mode: 'off', colors: true, fx: true });
  expect([shown(), told]).toEqual([[], 0]);
  seasons.set();
  expect(seasons.get().mode).toBe('off');

  const settings = settingsPage('design');
  document.body.append(settings);
  settings.dispatchEvent(new Event('shown'));
  settings.querySelector('input')?.click();
  expect([seasons.get().mode, seasons.current(), told]).toEqual(['auto', 'halloween', 1]);
  seasons.preview('');
  expect(seasons.previewMode()).toBe('');
});

it('follows what another window has stored', () => {
  localStorage['kavoron_season'] = 'off';
  window.dispatchEvent(new StorageEvent('storage', { key: 'kavoron_season' }));
  expect(shown()).toEqual([]);
});
