// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { openEmptyPage } from '../../../../test/page';
import type { TrackName } from '../../../shared/records';
import { RequestFailed, type RequestOptions } from '../../core/request';
import type { LibraryFileRecord } from '../../server/library-operations';

type Modules = typeof import('./library') &
  typeof import('../../core/page') &
  typeof import('../../core/session') &
  typeof import('./likes') &
  typeof import('./library-modes') &
  typeof import('./library-copy') &
  typeof import('./library-order') &
  typeof import('./refresh-library');
let page: Modules['page'];
let state: Modules['state'];
let modules: Modules;

/** What the server holds, and what it is told; a path in `refused` gets no. */
let files: LibraryFileRecord[];
let likes: TrackName[];
let refused: string[];
let sent: [path: string, body: unknown][];
let beforeAnswer: () => Promise<void>;

async function request(path: string, { json }: RequestOptions = {}) {
  if (json) sent.push([path, json]);
  const answer =
    path === '/api/library'
      ? { files }
      : path.startsWith('/api/playlists/tracks')
        ? { tracks: [...likes] }
        : {};
  await beforeAnswer();
  if (refused.some((part) => path.includes(part))) return { ok: false, error: 'Platte voll' };
  if (path.endsWith('add_tracks_bulk')) likes.push(...(json as { tracks: TrackName[] }).tracks);
  return { ok: true, ...answer };
}

const song = (name: TrackName, modified: number, duration_s = 0) => ({ name, modified, duration_s });
const shown = () =>
  [...document.querySelectorAll('#libraryRows .row-title')].map((title) => title.textContent);
const note = () => document.getElementById('libraryNote')?.textContent?.trim();
const heartOf = (row: number) =>
  document.querySelectorAll<HTMLElement>('#libraryRows [data-click^="toggle-favorite"]')[row];
const settled = () => new Promise((resolve) => setTimeout(resolve, 20));

beforeEach(async () => {
  vi.resetModules();
  localStorage.clear();
  openEmptyPage();
  (await import('../../frame/views/views')).addView('playlists');
  modules = {
    ...(await import('../../core/page')),
    ...(await import('../../core/session')),
    ...(await import('./library')),
    ...(await import('./likes')),
    ...(await import('./library-modes')),
    ...(await import('./library-copy')),
    ...(await import('./library-order')),
    ...(await import('./refresh-library')),
  };
  ({ page, state } = modules);
  (await import('../../server/api')).startHost();
  (await import('../../player/playback/playback')).startPlayback();
  [refused, sent, beforeAnswer] = [[], [], async () => {}];
  files = [
    song('Amsel - Zug.mp3', 30, 100),
    song('Ämter - Boot.mp3', 10, 300),
    song('Zebra - Alm.mp3', 20, 200),
  ];
  likes = ['Zebra - Alm.mp3', 'Strom - Fluss.ytstream~x', 'Amsel - Zug.mp3'];
  modules.provide(page, {
    request: request as never,
    showToast: vi.fn(),
    renderNowPlaying: async () => {},
    renderQueuePanel: () => {},
  });
  modules.setAuthUser({ id: 1, name: 'Lena', email: '' });
  modules.startLibrary();
});

it.each<[mode: 'likes' | 'files', sorts: ('name' | 'duration' | 'date')[], query: string, titles: string[]]>([
  ['likes', [], '', ['Zug', 'Fluss', 'Alm']],
  ['likes', ['date'], '', ['Alm', 'Fluss', 'Zug']],
  ['likes', ['duration'], '', ['Alm', 'Zug', 'Fluss']],
  ['files', [], '', ['Zug', 'Alm', 'Boot']],
  ['files', ['name'], '', ['Zug', 'Boot', 'Alm']],
  ['files', ['name', 'name'], '', ['Alm', 'Boot', 'Zug']],
  ['files', ['name'], ' ÄMTER', ['Boot']],
  ['files', ['date'], '.mp3', ['Boot', 'Alm', 'Zug']],
  ['files', [], 'ytstream', []],
])('shows %s sorted by %s and filtered by "%s"', async (mode, sorts, query, titles) => {
  await modules.refreshLibrary(true);
  await settled();
  modules.setLibraryMode(mode);
  for (const sort of sorts) modules.setLibrarySort(sort);
  const search = document.getElementById('librarySearch') as HTMLInputElement;
  search.value = query;
  search.dispatchEvent(new Event('input', { bubbles: true }));
  await settled();
  expect(shown()).toEqual(titles);
  expect(note()).toBe(titles.length ? '' : 'Keine Treffer');
});

it('knows a file whose song was liked as a stream, and never lists the song twice', async () => {
  likes = ['Zebra - Alm.ytstream~x', 'Amsel - Zug.mp3'];
  await modules.refreshLibrary(true);
  await settled();
  modules.setLibraryMode('files');
  await settled();
  const heart = () => heartOf(shown().indexOf('Alm'));
  expect(heart()?.getAttribute('aria-pressed')).toBe('true');
  await modules.allFilesToLikes();
  expect(state.favoritesCache).toEqual([...likes.slice(0, 2), 'Ämter - Boot.mp3']);
  // Nowhere else could the user see the file.
  expect([
    document.getElementById('libModeFiles')?.hidden,
    document.getElementById('libAllToLikes')?.hidden,
  ]).toEqual([false, true]);
  heart()?.click();
  expect(state.favoritesCache).toEqual(['Amsel - Zug.mp3', 'Ämter - Boot.mp3']);
});

it.each([
  [['Amsel - Zug.mp3', 'Strom - Fluss.ytstream~x'], '2 Titel · 2 Min'],
  [['Strom - Fluss.ytstream~x'], '1 Titel'],
])('says of %j how long they play, as far as that is known', async (names, text) => {
  likes = names;
  await modules.refreshLibrary(true);
  await settled();
  expect(document.getElementById('libraryFacts')?.textContent).toBe(text);
});

it('takes one of two rows away where the likes list a song twice', async () => {
  likes = ['Zebra - Alm.ytstream~x', 'Zebra - Alm.mp3'];
  await modules.refreshLibrary(true);
  await settled();
  heartOf(0)?.click();
  expect(state.favoritesCache).toEqual(['Zebra - Alm.ytstream~x']);
});

it('shows the dates by which files are sorted, and none beside likes, which go by when they were liked', async () => {
  const dates = () => document.querySelectorAll('#libraryRows .track-day').length;
  await modules.refreshLibrary(true);
  await settled();
  expect([shown().length, dates()]).toEqual([3, 0]);
  modules.setLibraryMode('files');
  await settled();
  expect([shown().length, dates()]).toEqual([3, 3]);
});

it('says above the rows what they hold, and offers to play them only when there are some', async () => {
  const head = () => [
    ...['libraryTitle', 'libraryFacts'].map((id) => document.getElementById(id)?.textContent),
    document.getElementById('libraryPlay')?.matches(':disabled'),
  ];
  await modules.refreshLibrary(true);
  await settled();
  expect(head()).toEqual(['Lieblingssongs', '3 Titel · 5 Min', false]);
  modules.setLibraryMode('files');
  await settled();
  expect(head()).toEqual(['Meine Dateien', '3 Titel · 10 Min', false]);
  modules.wanted.query = 'nirgends';
  await modules.renderLibraryList();
  expect(head()).toEqual(['Meine Dateien', '', true]);
});

it('has the first songs prepared whenever others are drawn', async () => {
  const warm = vi.fn();
  Object.assign(window, { KavoronSofort: { warm } });
  await modules.refreshLibrary(true);
  modules.setLibrarySort('name');
  await new Promise((resolve) => setTimeout(resolve, 350));
  expect(warm).toHaveBeenLastCalledWith([likes[2], likes[1], likes[0]]);
  Reflect.deleteProperty(window, 'KavoronSofort');
});

it('asks anew for what the server told a moment ago only when something has changed it', async () => {
  const asks = vi.spyOn(page, 'request');
  const asked = () => asks.mock.calls.filter(([path]) => path === '/api/library').length;
  await modules.refreshLibrary(true);
  await modules.refreshLibrary(true);
  expect(asked()).toBe(1);
  await modules.refreshLibrary();
  expect(asked()).toBe(2);
});

it('shows the device’s copy at once, and then in place what the server has', async () => {
  await modules.refreshLibrary(true);
  await settled();
  const rows = document.querySelector('#libraryRows .row');
  await modules.refreshLibrary(true);
  await settled();
  expect(document.querySelector('#libraryRows .row')).toBe(rows);

  modules.applyLibraryFiles();
  state.libraryMetaLoaded = false;
  beforeAnswer = () => new Promise(() => {});
  void modules.refreshLibrary(true);
  await settled();
  expect([shown(), state.libraryRawFiles.length]).toEqual([['Zug', 'Fluss', 'Alm'], 3]);
});

it('says why it is empty, and loads again', async () => {
  refused = ['/api/'];
  await modules.refreshLibrary(true);
  await settled();
  expect(note()).toContain('Platte voll');
  refused = [];
  document.querySelector<HTMLElement>('[data-click="retry"]')?.click();
  await settled();
  expect(shown()).toHaveLength(3);
});

it('plays the song that stands in the clicked row, though the page holds a newer list', async () => {
  await modules.refreshLibrary(true);
  await settled();
  modules.applyLibraryFiles([song('Neu - Neu.mp3', 99), ...files]);
  const setQueue = vi.fn(async () => ({ ok: true }));
  modules.provide(modules.API, { setQueue });
  document.querySelectorAll<HTMLElement>('#libraryRows .row')[1]?.click();
  await settled();
  expect(setQueue).toHaveBeenCalledWith([likes[2], likes[1], likes[0]], 1);
});

it('keeps the likes when they can’t be read, so that a heart still takes away', async () => {
  await modules.refreshLibrary(true);
  await settled();
  refused = ['/api/playlists/tracks'];
  await modules.renderLibraryList();
  await settled();
  heartOf(0)?.click();
  await settled();
  expect(sent).toEqual([['/api/playlists/remove_track', { name: 'Favoriten', track: 'Amsel - Zug.mp3' }]]);
  expect(shown()).toEqual(['Fluss', 'Alm']);
});

it('puts a song back when the server refuses, and drops likes that were read before a click', async () => {
  await modules.refreshLibrary(true);
  await settled();
  refused = ['remove_track'];
  heartOf(1)?.click();
  await Promise.resolve();
  expect(state.favoritesCache).toEqual([likes[0], likes[2]]);
  await settled();
  expect(state.favoritesCache).toEqual(likes);
  expect(page.showToast).toHaveBeenCalledWith('Platte voll');

  refused = [];
  let answer = () => {};
  beforeAnswer = () => new Promise((resolve) => (answer = resolve));
  const reading = modules.refreshFavoritesCache();
  await settled();
  beforeAnswer = async () => {};
  await modules.toggleFavorite('Zebra - Alm.mp3');
  answer();
  await reading;
  expect(state.favoritesCache).toEqual(likes.slice(1));
});

it('shows the next account nothing of the former one, and sends nothing for it', async () => {
  await modules.refreshLibrary(true);
  await settled();
  const search = document.getElementById('librarySearch') as HTMLInputElement;
  search.value = 'alm';
  search.dispatchEvent(new Event('input', { bubbles: true }));
  beforeAnswer = async () => {
    throw new RequestFailed('offline');
  };
  void modules.toggleFavorite('Zebra - Alm.mp3');
  await settled();
  modules.setAuthUser(null);
  sent = [];
  beforeAnswer = async () => {};
  [files, likes] = [[], []];
  modules.setAuthUser({ id: 2, name: 'Jonas', email: '' });
  await settled();
  expect([shown(), state.libraryRawFiles, state.favoritesCache, search.value]).toEqual([[], [], [], '']);
  await modules.refreshLibrary(true);
  await settled();
  expect(sent).toEqual([]);
  expect(note()).toContain('Noch keine Lieblingssongs');

  modules.setAuthUser({ id: 1, name: 'Lena', email: '' });
  await settled();
  expect(sent).toEqual([['/api/playlists/remove_track', { name: 'Favoriten', track: 'Zebra - Alm.mp3' }]]);
});

it('likes all files in pieces, the oldest first, and offers the rest again after a failure', async () => {
  files = Array.from({ length: 600 }, (_, index) => song(`Band - ${index}.mp3`, 1000 - index));
  likes = [];
  await modules.refreshLibrary(true);
  await settled();
  beforeAnswer = async () => {
    if (sent.length === 2) refused = ['add_tracks_bulk'];
  };
  modules.setLibraryMode('files');
  await modules.allFilesToLikes();
  const chunks = sent.map(([, body]) => (body as { tracks: TrackName[] }).tracks);
  expect(chunks.map((chunk) => [chunk[0], chunk.length])).toEqual([
    ['Band - 599.mp3', 250],
    ['Band - 349.mp3', 250],
  ]);
  expect(page.showToast).toHaveBeenCalledWith(
    'Nicht alle Songs konnten übernommen werden – nochmal versuchen',
  );
  expect(document.getElementById('libAllToLikes')?.textContent).toBe('♥ Alle in Lieblingssongs (350)');
});

it.each<[action: 'deleteTrack' | 'renameTrack', isDone: boolean, told: string[], left: TrackName[]]>([
  ['deleteTrack', true, [], ['Zebra - Alm.mp3']],
  ['deleteTrack', false, ['Server nicht erreichbar'], ['Amsel - Zug.mp3', 'Zebra - Alm.mp3']],
  ['renameTrack', true, ['Umbenannt'], ['Zebra - Alm.mp3', 'Neu.mp3']],
  ['renameTrack', false, ['Netzwerkfehler'], ['Amsel - Zug.mp3', 'Zebra - Alm.mp3']],
])(
  'looks what has become of a file when the answer gets lost: %s, %s',
  async (action, isDone, told, left) => {
    await import('../../player/playback/player-state');
    const name = 'Amsel - Zug.mp3';
    files = [song(name, 1), song('Zebra - Alm.mp3', 2)];
    await modules.refreshLibrary();
    const said: string[] = [];
    modules.provide(page, {
      showToast: (text) => void said.push(text),
      showConfirm: async () => true,
      showPromptText: async () => 'Neu',
      request: (async (path: string, options?: RequestOptions) => {
        if (path !== '/api/library/rename' && options?.method !== 'DELETE') return request(path, options);
        if (isDone) files = files.filter((file) => file.name !== name);
        if (isDone && path.endsWith('rename')) files.push(song('Neu.mp3', 1));
        throw new RequestFailed('cut off');
      }) as never,
    });
    await (await import('./own-files'))[action](name);
    expect([said, state.libraryRawFiles.map((file) => file.name)]).toEqual([told, left]);
  },
);
