// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { API, page, provide, state } from '../../core/page';
import type { Reply } from '../../core/request';
import { html, render } from '../../ui/markup/markup';
import { startLyrics, syncLyricsHighlight } from './lyrics';

let position = 0;
let answer: (path: string) => Promise<Reply<object>>;
const asked: string[] = [];

const shownLines = () => [...document.querySelectorAll('#fsLyricsInner > *')].map((line) => line.textContent);
const activeLine = () => document.querySelector('#fsLyricsInner .active')?.textContent;
const found = (lyrics: object) => async () => ({ ok: true, found: true, ...lyrics });

beforeEach(() => {
  render(
    document.body,
    html`<div id="fsPlayer" class="show"><button id="fsLyricsToggle"></button>
      <div id="fsLyricsView"><div id="fsLyricsInner"></div></div><div id="fsLyrSync"></div></div>`,
  );
  // Nothing has a size here, and a column without one counts as hidden.
  Object.defineProperty(document.getElementById('fsLyricsView'), 'clientHeight', { value: 400 });
  asked.length = 0;
  position = 0;
  provide(page, {
    request: (path) => {
      asked.push(path);
      return answer(path) as Promise<Reply<never>>;
    },
    async renderNowPlaying() {},
  });
  provide(API, {
    playerState: async () => ({
      ok: true,
      playing: true,
      current: '',
      art: '',
      finished: false,
      position_ms: position,
      duration_ms: 0,
    }),
    seek: async (ms) => {
      position = ms;
      return { ok: true };
    },
  });
  startLyrics();
});
afterEach(() => vi.useRealTimers());

it.each([
  ['Band - Über & mehr.ytstream~a-_1', '/api/lyrics?track=Band%20-%20%C3%9Cber%20%26%20mehr.ytstream~a-_1'],
  ['Band - Song.ogg', '/api/lyrics?track=Band%20-%20Song.ogg'],
  ['Band - Song', '/api/lyrics?title=Song&artist=Band'],
])('asks for %s as a file or by artist and title', async (name, path) => {
  answer = found({ syncedLyrics: '(0:01) unlesbar', plainLyrics: 'a\r\n\r\n<b>' });
  await page.loadLyricsForTrack(name);
  expect(asked).toEqual([path]);
  expect(shownLines()).toEqual(['a', '♪', '<b>']);
});

it('shows the words alone where their times make no sense', async () => {
  answer = found({ syncedLyrics: '[00:01:02.50]Eins\n[00:01:05.00] Zwei' });
  await page.loadLyricsForTrack('Band - Song.mp3');
  expect(shownLines()).toEqual(['Eins', 'Zwei']);
});

it.each([
  [async () => ({ ok: true, found: false }), 'Für diesen Titel ist kein Liedtext verfügbar.'],
  [
    async () => ({ ok: false, found: true, plainLyrics: 'x' }),
    'Für diesen Titel ist kein Liedtext verfügbar.',
  ],
  [() => Promise.reject(new Error('offline')), 'Songtext konnte nicht geladen werden'],
  [async () => ({ ok: false, httpStatus: 503 }), 'Songtext konnte nicht geladen werden'],
])('says what is wrong when there are no lyrics', async (reply, message) => {
  answer = reply;
  await page.loadLyricsForTrack('A - B.mp3');
  expect(shownLines()).toEqual([message]);
});

it('brings the lyrics when the server is back, while their song still runs', async () => {
  vi.useFakeTimers();
  answer = () => Promise.reject(new Error('offline'));
  await page.loadLyricsForTrack('A - B.mp3');
  await vi.advanceTimersByTimeAsync(15_000);
  answer = async () => ({ ok: false, httpStatus: 503 });
  await vi.advanceTimersByTimeAsync(15_000);
  answer = found({ syncedLyrics: '[0:01]one' });
  await vi.advanceTimersByTimeAsync(15_000);
  expect(shownLines()).toEqual(['one']);
});

it('asks for missing lyrics once at a time, also when their song has come back', async () => {
  vi.useFakeTimers();
  const offline = () => Promise.reject(new Error('offline'));
  answer = offline;
  await page.loadLyricsForTrack('A - B.mp3');
  let failLate: (failure: Error) => void = () => {};
  answer = () => new Promise((_, reject) => (failLate = reject));
  await vi.advanceTimersByTimeAsync(10_000);
  answer = offline;
  await page.loadLyricsForTrack('A - C.mp3');
  await page.loadLyricsForTrack('A - B.mp3');
  failLate(new Error('offline'));
  await vi.advanceTimersByTimeAsync(0);
  asked.length = 0;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(asked).toHaveLength(1);
});

it('drops an answer that comes after the next song has begun', async () => {
  let answerLate: (reply: Reply<object>) => void = () => {};
  answer = () => new Promise((resolve) => (answerLate = resolve));
  const former = page.loadLyricsForTrack('A - Slow.mp3');
  answer = found({ syncedLyrics: '[0:01]new' });
  await page.loadLyricsForTrack('A - New.mp3');
  answerLate({ ok: true, found: true, syncedLyrics: '[0:01]old' } as Reply<object>);
  await former;
  expect(shownLines()).toEqual(['new']);
});

it('follows the singing, between reports by itself, as far as the user moved the text', async () => {
  vi.useFakeTimers();
  state.lastKnownPlaying = true;
  answer = found({ syncedLyrics: '[0:01]one\n[0:03]two\n[0:05]three' });
  await page.loadLyricsForTrack('A - B.mp3');
  syncLyricsHighlight(900);
  expect(activeLine()).toBeUndefined();
  vi.advanceTimersByTime(100);
  expect(activeLine()).toBe('one');

  position = 2600;
  document.querySelector<HTMLElement>('[data-click="earlier"]')?.click();
  await vi.advanceTimersByTimeAsync(0);
  expect(activeLine()).toBe('two');
  expect(document.getElementById('fsLyrSyncVal')?.textContent).toBe('Sync +0,5 s');
  expect(localStorage.getItem('kavoron_lyr_off_A - B.mp3')).toBe('500');

  document.getElementById('fsLyricLine-2')?.click();
  expect(position).toBe(4500);
  document.getElementById('fsLyrSyncVal')?.click();
  expect(localStorage.getItem('kavoron_lyr_off_A - B.mp3')).toBeNull();
});

it.each([{ plainLyrics: 'Weiter' }, { syncedLyrics: '[00:01.00]Weiter' }])(
  'keeps the words of a song from being translated',
  async (lyrics) => {
    answer = found(lyrics);
    await page.loadLyricsForTrack('Band - Song.mp3');
    expect(document.querySelector('#fsLyricsInner .no-i18n')?.textContent).toBe('Weiter');
  },
);
