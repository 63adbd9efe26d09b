// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { Account } from '../../../../dev/server/accounts';
import { type PracticeServer, startPracticeServer } from '../../../../dev/server/server';
import { openEmptyPage } from '../../../../test/page';
import type { RecommendedVideo } from '../../server/discovery-operations';

vi.mock('../instant/instant-play');
vi.mock('../radio/radio-player');
vi.mock('../radio/community-stations');

type Modules = typeof import('../../core/page') &
  typeof import('../../core/session') &
  typeof import('./heard-shelves') &
  typeof import('./playlist-shelf') &
  typeof import('./recent-stations');
let modules: Modules;
let page: Modules['page'];
let server: PracticeServer;
const setQueue = vi.fn(async (_names: readonly string[], _index: number) => ({ ok: true }));

const shelf = (id: string) => ({
  title: document.getElementById(`${id}Title`)?.textContent,
  hidden: document.getElementById(`${id}Section`)?.hidden,
  songs: [...document.querySelectorAll(`#${id} .row-title`)].map(({ textContent }) => textContent),
});
const press = (id: string, index: number) =>
  document.querySelectorAll<HTMLElement>(`#${id} > .tile`)[index]?.click();
const invites = () => document.querySelector<HTMLElement>('#homeFirstSteps > div')?.hidden === false;

function account(name: string): Account {
  const found = server.world.account(name);
  if (!found) throw new Error(`No account ${name}`);
  return found;
}

function signInAs(name: string): Account {
  const user = account(name);
  modules.storeToken(server.world.signIn(user));
  modules.setAuthUser(user.user);
  return user;
}

beforeAll(async () => {
  server = await startPracticeServer({ accounts: ['lena', 'jonas', 'leer'] });
  Object.assign(window, { KavoronConfig: { serverAddress: server.address }, KavoronSofort: {} });
  openEmptyPage();
  await import('../../modules');
  modules = {
    ...(await import('../../core/page')),
    ...(await import('../../core/session')),
    ...(await import('./heard-shelves')),
    ...(await import('./playlist-shelf')),
    ...(await import('./recent-stations')),
  };
  ({ page } = modules);
  (await import('../../server/api')).startHost();
  (await import('../../player/playback/playback')).startPlayback();
  (await import('./home')).startHome();
  modules.provide(modules.API, { setQueue });
  modules.provide(page, {
    renderNowPlaying: async () => {},
    renderQueuePanel() {},
  });
});
afterAll(() => server.stop());
beforeEach(() => {
  localStorage.clear();
  vi.clearAllMocks();
});

it('shows what was heard last, else what the device remembers, else the newest files, else the way to a first song', async () => {
  const { music } = signInAs('jonas');
  const files = [...music.library.keys()];
  const title = (name = '') => name.replace(/^.* - |\.\w+$/g, '');
  await modules.loadHomeRecent();
  expect(shelf('homeRecent')).toEqual({
    title: 'Zuletzt hinzugefügt',
    hidden: false,
    songs: files.toReversed().map(title),
  });

  localStorage.setItem('kavoron_recent_plays', JSON.stringify([files[2]]));
  await modules.loadHomeRecent();
  expect(shelf('homeRecent')).toMatchObject({ title: 'Zuletzt gehört', songs: [title(files[2])] });

  music.plays.push({ track: files[4] ?? '', durationMs: 1, at: 1 });
  await modules.loadHomeRecent();
  expect(shelf('homeRecent').songs).toEqual([title(files[4])]);
  expect(invites()).toBe(false);

  localStorage.clear();
  signInAs('leer');
  await modules.loadHomeRecent();
  expect([shelf('homeRecent').hidden, invites()]).toEqual([true, true]);
});

it('plays a heard song in the library, and a stream or an unlisted file among the shelf’s songs', async () => {
  const { music } = signInAs('lena');
  const [first = '', second = '', third = ''] = music.library.keys();
  const stream = 'Band - Strom.ytstream~abc';
  music.plays = [first, 'Weg - Weg.mp3', stream, second].map((track) => ({ track, durationMs: 1, at: 1 }));
  const { applyLibraryFiles } = await import('../library/library-copy');
  applyLibraryFiles([...music.library.values()]);
  modules.state.libraryTracks = [third, second];
  await modules.loadHomeRecent();
  for (const index of [0, 1, 2, 3]) press('homeRecent', index);
  await vi.waitFor(() => expect(setQueue).toHaveBeenCalledTimes(3));
  expect(setQueue.mock.calls).toEqual([
    [[third, second], 1],
    [[second, stream, first], 1],
    [[second, stream, first], 2],
  ]);
});

it.each<[video: RecommendedVideo, artist: string, title: string, vid: string]>([
  [{ title: 'A - B - C', url: 'https://youtu.be/abcdefghi-_', artist: 'X' }, 'X', 'B - C', 'abcdefghi-_'],
  [{ title: 'Song', url: 'https://www.youtube.com/watch?v=short', artist: 'X' }, 'X', 'Song', ''],
  [{ title: 'Song', url: '' }, '', 'Song', ''],
])('plays the recommendation %j at once', async (video, artist, title, vid) => {
  modules.provide(modules.API, { recommendations: async () => ({ ok: true, tracks: [video] }) });
  await page.loadHomeRecommendations();
  press('homeRecommendations', 0);
  const { listen } = await import('../instant/instant-play');
  expect(listen).toHaveBeenCalledWith(artist, title, { vid });
});

it.each<[raw: string, hint: string, artist: string, title: string]>([
  ['Band - Lied (Official Video)', '', 'Band', 'Lied'],
  ['Band - Lied [Lyrics] | Official Audio', '', 'Band', 'Lied'],
  ['Band - Lied (Live)', '', 'Band', 'Lied (Live)'],
  ['Band - Lied (Audiobook)', '', 'Band', 'Lied (Audiobook)'],
  ['Lied (2019 Remaster)', '', '', 'Lied'],
  ['Lied (feat. Gast)', '', '', 'Lied (feat. Gast)'],
  ['Band – Lied ft. Gast (Official HD Video)', '', 'Band', 'Lied'],
  ['Band - Lied', 'Andere', 'Andere', 'Lied'],
  ['(Official Video)', '', '', ''],
])('finds the song in the title "%s"', (raw, hint, artist, title) => {
  expect(window.KavoronHomePreview?.cleanTitle(raw, hint)).toEqual({ artist, title });
});

it('starts the stations heard last again', async () => {
  const station = (name: string, ownerId: number | null = null) => ({
    name,
    ownerId,
    isCommunity: ownerId !== null,
    artUrl: null,
    ...(ownerId === null && { url: `https://radio.example/${name}` }),
  });
  const { recordRecentRadio } = await import('../radio/heard-stations');
  for (let number = 0; number < 13; number++) recordRecentRadio(station(`Sender ${number}`));
  for (const again of [station('Nacht', 7), station('Nacht'), station('Sender 5')]) recordRecentRadio(again);
  const { playRadioStation } = await import('../radio/radio-player');
  const { playCommunityStation } = await import('../radio/community-stations');
  modules.loadHomeRecentRadio();
  const { songs } = shelf('homeRecentRadio');
  expect(songs.slice(0, 4)).toEqual(['Sender 5', 'Nacht', 'Nacht', 'Sender 12']);
  expect(songs).toHaveLength(12);
  for (const index of [0, 2]) press('homeRecentRadio', index);
  expect(playRadioStation).toHaveBeenCalledWith({
    name: 'Sender 5',
    url: 'https://radio.example/Sender 5',
    favicon: '',
  });
  expect(playCommunityStation).toHaveBeenCalledWith(7, 'Nacht');
});

it('keeps its shelves while the server is away, and shows another user none of them', async () => {
  signInAs('lena');
  const load = () =>
    Promise.all([
      modules.loadHomeRecent(),
      modules.loadHomeTopPlayed(),
      page.loadHomeNewReleases(),
      modules.loadHomePlaylists(),
    ]);
  const shelves = () => ['homeRecent', 'homeTopPlayed', 'homeNewReleases', 'homePlaylists'].map(shelf);
  await load();
  const shown = shelves();
  expect(shown.map(({ hidden }) => hidden)).toEqual([false, false, false, false]);

  const lift = server.fault('*', { cut: true });
  await load();
  expect(shelves()).toEqual(shown);

  const late = load();
  signInAs('leer');
  await late;
  await load();
  expect(shelves().map(({ hidden }) => hidden)).toEqual([true, true, true, true]);
  expect(invites()).toBe(false);
  lift();
});

it('begins with the own files for whoever has heard and liked nothing yet', async () => {
  const { music } = signInAs('jonas');
  modules.state.libraryTracks = [];
  (await import('../library/library')).startLibrary();
  await page.beginMusic();
  expect(setQueue.mock.calls[0]?.[0].toSorted()).toEqual([...music.library.keys()].toSorted());
});
