// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide } from '../../core/page';
import { RequestFailed } from '../../core/request';
import { recentPlays } from '../../player/now-playing/now-playing';
import { startHost } from '../../server/api';
import { confirmClearHistory, openWrappedPanel, startListeningReview } from './listening-review';
import { listeningTime } from './review-facts';

const content = () => document.getElementById('wrappedContent')?.textContent?.replace(/\s+/g, ' ') ?? '';

let wrapped: object = {};
let cleared: object | Promise<object> = { ok: true };
let sure = true;
const told: string[] = [];

beforeAll(() => {
  openEmptyPage();
  startHost();
  startListeningReview();
  provide(page, {
    request: answerWith((path) => (path.endsWith('clear') ? cleared : wrapped)),
    showConfirm: async () => sure,
    showAlert: async (message) => {
      told.push(message);
      return true;
    },
  });
});
beforeEach(() => {
  told.length = 0;
  sure = true;
});

it('shows what was heard, and tells a user without plays from a server without an answer', async () => {
  wrapped = {
    ok: true,
    has_data: true,
    total_minutes: 61.5,
    total_plays: 4,
    since: 0,
    top_artists: ['A', 'B', 'C', 'D'].map((artist) => ({ artist, plays: 1 })),
    top_tracks: [],
  };
  await openWrappedPanel();
  expect(content()).toContain('1h 2m');
  expect(content()).toMatch(/🥉 ?C.*#4 ?D/);
  expect(content()).not.toMatch(/Seit|Top-Titel/);
  wrapped = { ok: true, has_data: false };
  await openWrappedPanel();
  expect(content()).toContain('Noch keine Daten');
  wrapped = { ok: false, httpStatus: 500, error: 'Gerade nicht' };
  await openWrappedPanel();
  expect(content()).toContain('Gerade nicht');
});

it('says that the history is gone only when it is', async () => {
  wrapped = { ok: true, has_data: false };
  sure = false;
  await confirmClearHistory();
  expect(told).toEqual([]);
  sure = true;
  localStorage.setItem('kavoron_recent_plays', '["Band - Lied.mp3"]');
  cleared = { ok: false, error: 'Gesperrt' };
  await confirmClearHistory();
  expect(recentPlays()).toHaveLength(1);
  cleared = { ok: true };
  await confirmClearHistory();
  expect(recentPlays()).toEqual([]);
  expect(told).toEqual(['Gesperrt', 'Hörverlauf gelöscht.']);
  await vi.waitFor(() => expect(content()).toContain('Noch keine Daten'));
});

it.each([
  [true, 'Server nicht erreichbar'],
  [false, 'Hörverlauf gelöscht.'],
])('looks what is left when the answer gets lost: %s', async (has_data, text) => {
  wrapped = { ok: true, has_data };
  cleared = Promise.reject(new RequestFailed('cut off'));
  await confirmClearHistory();
  expect(told).toEqual([text]);
});

it('rounds the whole time before it tells hours from minutes', () => {
  expect([0, 59.4, 59.6, 61, 119.7].map(listeningTime)).toEqual(['0m', '59m', '1h 0m', '1h 1m', '2h 0m']);
});
