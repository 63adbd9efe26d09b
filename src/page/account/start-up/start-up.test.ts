// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { rememberedUser, setAuthUser, storeToken } from '../../core/session';
import { firstStarted } from '../../core/started';
import { loadLibraryCache, saveLibraryCache } from '../../music/library/library-copy';
import { renderLibraryList } from '../../music/library/library-modes';
import { startHost } from '../../server/api';
import type { LibraryFileRecord } from '../../server/library-operations';
import { startUp } from './start-up';

vi.mock('../sign-in/sign-in-check', () => ({
  async checkAuthOnLoad() {
    const reply = await API.authMe();
    if (reply.ok) setAuthUser(reply.user ?? null);
  },
  foreseeUser() {
    setAuthUser(rememberedUser() ?? null);
  },
}));
vi.mock('../../music/library/library-modes');

const COPY_KEY = 'kavoron_library_cache_v1';
const user = (id: number) => ({ id, name: `Nr. ${id}`, email: `${id}@example.org` });
const songs = (count: number, prefix = 'song'): LibraryFileRecord[] =>
  Array.from({ length: count }, (_, index) => ({ name: `${prefix} ${index}.mp3`, modified: index }));

firstStarted();

/** What the server answers by path; a path without an answer stays open for ever. */
let replies: Record<string, () => unknown>;
let asked: string[];
let told: [fraction: number, text: string, user: string][];
let isReady: boolean;

beforeEach(() => {
  vi.useFakeTimers();
  vi.mocked(renderLibraryList).mockClear();
  localStorage.clear();
  document.body.innerHTML =
    '<div id="sidebarProgress" hidden><i id="sbProgressFill"></i><i id="sbProgressPhase"></i></div>';
  [replies, asked, told, isReady] = [{}, [], [], false];

  Object.assign(window, {
    DesktopBridge: {
      splashProgress: (...report: (typeof told)[number]) => told.push(report),
      appReady: () => {
        isReady = true;
      },
    },
    Image: class {
      width = 0;
      onload = () => {};
      set src(address: string) {
        this.width = address.includes('broken') ? 0 : 300;
        setTimeout(() => this.onload(), address.includes('slow') ? 20_000 : 10);
      }
    },
  });
  startHost();
  provide(page, {
    request: async (path) => {
      asked.push(path);
      return (await (replies[path] ?? (() => new Promise(() => {})))()) as never;
    },
  });
});
afterEach(() => {
  state.pollTimer?.stop();
  vi.useRealTimers();
});

function signIn(id: number): void {
  storeToken(`token ${id}`);
  replies['/api/auth/me'] = () => ({ ok: true, user: user(id) });
}

it('lets the window show on the sign-in screen, and still asks for a running download', async () => {
  setAuthUser(null);
  replies['/api/download/state'] = () => ({ ok: true, running: true });
  startUp();
  await vi.advanceTimersByTimeAsync(1000);
  expect(told).toEqual([[1, 'Bitte anmelden', '']]);
  expect(document.getElementById('sidebarProgress')?.hidden).toBe(false);
  // Once to find it, and then every 900 ms.
  expect([isReady, asked]).toEqual([true, Array(3).fill('/api/download/state')]);
});

it('shows the device’s copy while the server stays silent', async () => {
  setAuthUser(user(1));
  saveLibraryCache(songs(100));
  localStorage.setItem('kavoron_likes_cache_v1', JSON.stringify({ user: 1, tracks: ['song 3.mp3'] }));
  signIn(1);
  startUp();
  await vi.advanceTimersByTimeAsync(100);
  expect(isReady).toBe(true);
  expect(told.map(([fraction, text]) => [Number(fraction.toFixed(3)), text])).toEqual([
    [0.12, 'Verbinde mit Server …'],
    [0.35, 'Bibliothek bereit'],
    [0.4, '100 Titel gefunden'],
    ...Array.from({ length: 24 }, (_, index) => [
      Number((0.4 + (0.5 * (index + 1)) / 24).toFixed(3)),
      `Cover werden vorbereitet · ${index + 1}/24`,
    ]),
    [0.95, 'Fast fertig …'],
    [1, '100 Titel bereit'],
  ]);
  expect([state.queueArtCache.has('song 76.mp3'), state.queueArtCache.has('song 75.mp3')]).toEqual([
    true,
    false,
  ]);
  expect(renderLibraryList).toHaveBeenCalledOnce();
  expect(state.favoritesCache).toEqual(['song 3.mp3']);
});

it('prepares the page of whom the device remembers while the server is asked, and waits for its word', async () => {
  signIn(1);
  setAuthUser(user(1));
  saveLibraryCache(songs(3));
  let refuse = () => {};
  replies['/api/auth/me'] = () => new Promise((resolve) => (refuse = () => resolve({ ok: false })));
  startUp();
  await vi.advanceTimersByTimeAsync(100);
  expect([isReady, told.at(-1)]).toEqual([false, [0.95, 'Fast fertig …', 'Nr. 1']]);
  setAuthUser(null);
  refuse();
  await vi.advanceTimersByTimeAsync(0);
  expect([isReady, told.at(-1)]).toEqual([true, [1, 'Bitte anmelden', '']]);
});

it('waits 8 s for a library without a copy, and keeps what comes later', async () => {
  setAuthUser(user(1));
  saveLibraryCache(songs(3, 'of another user'));
  localStorage.setItem('kavoron_likes_cache_v1', JSON.stringify({ user: 1, tracks: ['song 3.mp3'] }));
  signIn(2);
  replies['/api/library'] = () =>
    new Promise((resolve) => setTimeout(() => resolve({ ok: true, files: songs(5) }), 10_000));
  startUp();
  await vi.advanceTimersByTimeAsync(7900);
  expect([isReady, told.at(-1)]).toEqual([false, [0.2, 'Bibliothek wird geladen …', 'Nr. 2']]);
  expect(state.favoritesCache).toEqual([]);
  await vi.advanceTimersByTimeAsync(200);
  expect([isReady, told.at(-1)]).toEqual([true, [1, 'Bereit', 'Nr. 2']]);
  await vi.advanceTimersByTimeAsync(2000);
  expect([state.libraryRawFiles.length, loadLibraryCache()?.length]).toEqual([5, 5]);
});

it('drops a library that was asked for the former user', async () => {
  signIn(3);
  replies['/api/library'] = () =>
    new Promise((resolve) => setTimeout(() => resolve({ ok: true, files: songs(5) }), 10_000));
  startUp();
  await vi.advanceTimersByTimeAsync(9000);
  setAuthUser(null);
  setAuthUser(user(4));
  await vi.advanceTimersByTimeAsync(2000);
  expect([state.libraryRawFiles, localStorage.getItem(COPY_KEY)]).toEqual([[], null]);
});

it.each<[what: string, library: () => unknown, found: number]>([
  ['no connection', () => Promise.reject(new Error('Failed to fetch')), 0],
  ['a refusal', () => ({ ok: false, error: 'Platte voll' }), 0],
  ['rubbish', () => ({ ok: true, files: { length: 3 } }), 0],
  ['rubbish among songs', () => ({ ok: true, files: [null, 7, {}, { name: 5 }, ...songs(1), 'x'] }), 1],
])('lets the window show after %s', async (_, library, found) => {
  setAuthUser(null);
  signIn(5);
  replies['/api/library'] = library;
  startUp();
  await vi.advanceTimersByTimeAsync(100);
  expect([isReady, told.at(-1)?.[1]]).toEqual([true, found ? `${found} Titel bereit` : 'Bereit']);
  localStorage.clear();
  setAuthUser(user(6));
});

it('waits no longer than 3.5 s for covers, and keeps only those with a picture', async () => {
  signIn(7);
  const names = ['good', 'broken', 'slow', 'last'];
  replies['/api/library'] = () => ({ ok: true, files: names.map((name) => ({ name })) });
  startUp();
  await vi.advanceTimersByTimeAsync(3400);
  expect([isReady, told.at(-1)?.[1]]).toEqual([false, 'Cover werden vorbereitet · 3/4']);
  await vi.advanceTimersByTimeAsync(200);
  expect([isReady, [...state.queueArtCache.keys()]]).toEqual([true, ['good', 'last']]);
  await vi.advanceTimersByTimeAsync(20_000);
  expect([told.at(-1)?.[0], [...state.queueArtCache.keys()]]).toEqual([1, ['good', 'last', 'slow']]);
});
