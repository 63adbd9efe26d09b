// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { startHost } from '../../server/api';
import { playSongs } from '../instant/instant-play';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { holdTracks } from '../library/track-lists';
import { cardLine, dateLong, footLines, headLine, lengthText, typeLine } from './album-facts';
import { closeAlbumPanel, openAlbumPanel, startAlbums } from './albums';

// Runs the album panel in a simulated page, with a table of canned answers in place of the server.
// Each test fills `answers`, opens an album, and reads titles, notes and hearts back from the
// elements, with `vi.waitFor` bridging the asynchronous load. The panel remembers its albums from
// test to test, and `beforeEach` only closes it, so each test needs album ids of its own.
// `playSongs` is mocked so that its arguments can be checked.
vi.mock('../instant/instant-play');

const byId = (id: string) => document.getElementById(id) ?? document.body;
const text = (id: string) => byId(id).textContent?.replace(/\s+/g, ' ').trim();
const songs = () => [...document.querySelectorAll('#albumTracks .row-title')].map((row) => row.textContent);
const press = (selector: string) => document.querySelector<HTMLElement>(`#albumPanel ${selector}`)?.click();
/**
 * One flag for each row, read from `aria-pressed`.
 */
const hearts = () =>
  [...document.querySelectorAll('#albumTracks .icon-btn')].map(
    (heart) => heart.getAttribute('aria-pressed') === 'true',
  );

/**
 * The first track has no artist and has to fall back to "Band", while the second brings its own.
 * Each id in `more` becomes a link to another album.
 */
const album = (id: string, more: string[] = []) => ({
  ok: true,
  title: `Album ${id}`,
  artist: 'Band',
  tracks: [{ title: `${id}1` }, { title: `${id}2`, artist: 'Gast' }],
  more: more.map((other) => ({ id: other, title: `Album ${other}` })),
});

/** What the server answers, by the end of the path; a missing one is refused. */
let answers: Record<string, object | Promise<object>> = {};
const told: string[] = [];

beforeAll(() => {
  openEmptyPage();
  startHost();
  startAlbums();
  // The path without "/api/" is the key, so "album/a" is the newer route and "discover/album/alt"
  // the older one.
  provide(page, {
    request: answerWith((path) => answers[path.replace('/api/', '')] ?? { ok: false }),
    showToast: (message) => void told.push(message),
  });
});
beforeEach(() => {
  // Also empties the way back and makes a load that is still under way outdated.
  closeAlbumPanel();
  told.length = 0;
});

it('shows what is known at once, and never the answer for an album that the user has left', async () => {
  // A promise runs its function at once, so `answerA` is the real resolver before the panel opens.
  let answerA = (_: object) => {};
  answers = { 'album/a': new Promise((resolve) => (answerA = resolve)), 'album/b': album('b') };
  openAlbumPanel('a', { title: 'Bekannt', artist: 'Wer' });
  // Nothing has to be awaited here, because `load` draws what is known before its first `await`.
  expect([text('albumFacts'), songs()]).toEqual(['ALBUM Bekannt Wer', []]);
  openAlbumPanel('b');
  await vi.waitFor(() => expect(songs()).toEqual(['b1', 'b2']));
  answerA(album('a'));
  // Gives the late answer time to pass through `load`; without the pause the check would succeed
  // before anything could go wrong.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(songs()).toEqual(['b1', 'b2']);
  // The late answer isn't lost.
  openAlbumPanel('a');
  // Drawn without waiting: `load` stored the answer for "a" although another album was open by
  // then.
  expect(songs()).toEqual(['a1', 'a2']);
});

it('leads from album to album and back, and forgets the way when another one opens', async () => {
  answers = { 'album/1': album('1', ['2']), 'album/2': album('2', ['3']), 'album/3': album('3') };
  openAlbumPanel('1');
  for (const id of ['2', '3']) {
    // The link comes only with the answer, as part of `more`.
    await vi.waitFor(() => expect(document.querySelector(`[data-album="${id}"]`)).toBeTruthy());
    press(`[data-album="${id}"]`);
    await vi.waitFor(() => expect(songs()[0]).toBe(`${id}1`));
  }
  // The way is now 1, 2. Two presses take off 2 and then 1, and both albums are known, so song
  // "11" stands there at once and the button hides.
  press('#albumBack');
  press('#albumBack');
  expect([songs()[0], byId('albumBack').hidden]).toEqual(['11', true]);
  press('[data-album="2"]');
  expect(byId('albumBack').hidden).toBe(false);
  // Opening from outside drops the way, unlike a press on a linked album.
  openAlbumPanel('3');
  expect(byId('albumBack').hidden).toBe(true);
});

it('asks an older server in its way, and says when nobody can tell', async () => {
  // There is no entry for "album/alt", so the newer route is refused and the older one asked. Its
  // `duration` of 61 seconds becomes `duration_s` and shows as one minute.
  answers = { 'discover/album/alt': { ok: true, title: 'Alt', tracks: [{ title: 'x', duration: 61 }] } };
  openAlbumPanel('alt');
  await vi.waitFor(() => expect(songs()).toEqual(['x']));
  expect(text('albumFacts')).toBe('ALBUM Alt 1 Song · 1 Min.');
  openAlbumPanel('fehlt');
  await vi.waitFor(() => expect(text('albumNote')).toContain('Album konnte nicht geladen werden.'));
  expect(songs()).toEqual([]);
});

it('draws hearts from the likes, also when the server refuses one or the likes hold a file of that name', async () => {
  answers = { 'album/h': album('h') };
  state.currentAuthUser = { id: 1, name: 'Lena', email: '' };
  // Differs from the album's "Band - h1" in case and has a file ending, yet has to fill the first
  // heart.
  holdTracks(FAVORITES_PLAYLIST_NAME, ['band - H1.mp3']);
  openAlbumPanel('h');
  await vi.waitFor(() => expect(hearts()).toEqual([true, false]));
  // The heart fills before the server has answered, and empties again after the refusal.
  press('[data-click="like 1"]');
  expect(hearts()).toEqual([true, true]);
  await vi.waitFor(() => expect(hearts()).toEqual([true, false]));
  press('[data-click="like-all"]');
  await vi.waitFor(() => expect(told.at(-1)).toContain('Nicht alle'));

  // Now both songs are held, so nothing is left to ask for and the message comes at once.
  holdTracks(FAVORITES_PLAYLIST_NAME, ['Band - h1.mp3', 'Gast - h2.ytstream~x']);
  press('[data-click="like-all"]');
  expect(told.at(-1)).toBe('Schon alle in deinen Lieblingssongs ♥');
});

it('plays the album from the pressed song on', async () => {
  answers = { 'album/p': album('p') };
  openAlbumPanel('p');
  await vi.waitFor(() => expect(songs()).toHaveLength(2));
  press('[data-click="play 1"]');
  const entries = [
    { artist: 'Band', title: 'p1', cover: '' },
    { artist: 'Gast', title: 'p2', cover: '' },
  ];
  // The whole album is handed over with the index of the pressed song, so that the earlier songs
  // stay in the list.
  expect(playSongs).toHaveBeenLastCalledWith(entries, 1);
});

it('tells lengths, dates and kinds as people read them, and leaves out what nobody knows', () => {
  // Minutes are rounded before hours are split off: 3570 seconds are 59.5 minutes, so 60, which
  // gives one hour and not "60 Min.".
  expect([0, 89, 3570, 3600, 7500].map(lengthText)).toEqual([
    '',
    '1 Min.',
    '1 Std. 0 Min.',
    '1 Std. 0 Min.',
    '2 Std. 5 Min.',
  ]);
  // What isn't a full, real date comes back as it was, such as month 13 or a bare year.
  expect(['2024-05-03', '2024-13-45', '1999', ''].map(dateLong)).toEqual([
    '3. Mai 2024',
    '2024-13-45',
    '1999',
    '',
  ]);
  expect([cardLine({ year: 1999, type: 'album' }), cardLine({ type: 'compile' })]).toEqual([
    '1999',
    'compilation',
  ]);
  const bare = { id: 1, tracks: [] };
  expect([typeLine(bare), headLine(bare), footLines(bare)]).toEqual(['ALBUM', '', []]);
  // The count comes from `track_count`, as `tracks` is empty here.
  const full = { ...bare, track_count: 2, duration_s: 300, release_date: '2024-05-03', label: 'Haus' };
  expect(footLines(full)).toEqual(['3. Mai 2024', '2 Songs, 5 Min.', '© Haus']);
});
