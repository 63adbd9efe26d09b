// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import type { LinkInfo } from '../../facades/music';
import { startSidebar } from '../../frame/sidebar/sidebar';
import { startHost } from '../../server/api';
import { startChips } from '../../ui/controls/chips';
import { byId } from '../../ui/markup/elements';
import { startLayers } from '../../ui/overlays/layers';
import { startDownloads } from '../downloads/downloads';
import { listen, playSongs } from '../instant/instant-play';
import { infoForLink, playLink } from '../instant/pasted-links';
import { fansText } from './hits';
import { addRecent, recentSearches } from './recent-searches';
import { startSearch } from './search';
import { closeSearch, openSearch, searchFor } from './search-overlay';
import { found } from './search-state';
import { handleDiscoverInput, startSuggestions } from './suggestions';

vi.mock('../instant/instant-play');
vi.mock('../instant/pasted-links');

/** What the server was asked and hasn't answered yet: the path, and how to answer or to fail. */
let asked: { path: string; answer(reply: object | Error): void }[];
const played = () =>
  Object.entries({ listen, playSongs, playLink }).flatMap(([name, play]) =>
    vi.mocked(play).mock.calls.map((args: unknown[]) => [name, ...args]),
  );

const song = (title: string) => ({ title, artist: 'Band', download_query: title });

async function settle(): Promise<void> {
  for (let turn = 0; turn < 10; turn++) await Promise.resolve();
}
/** Answers what was asked for this text, by the words in the paths; everything else is empty. */
async function answer(text: string, replies: Record<string, object | Error> = {}): Promise<void> {
  for (const { path, answer } of asked.filter(({ path }) => path.endsWith(`q=${encodeURIComponent(text)}`))) {
    answer(Object.entries(replies).find(([word]) => path.includes(word))?.[1] ?? {});
  }
  await settle();
}
const type = (text: string) => {
  searchFor(text);
  vi.advanceTimersByTime(220);
};
const press = (key: string, more: KeyboardEventInit = {}) =>
  byId('ksInput').dispatchEvent(
    new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...more }),
  );
const titles = () =>
  [...byId('ksBody').querySelectorAll('.row-title, .ks-top-title')].map((row) => row.textContent);

openEmptyPage();
byId('authGate').className = 'hidden';
vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'requestAnimationFrame', 'cancelAnimationFrame'] });
startSidebar();
startLayers();
startHost();
startChips();
startDownloads();
startSuggestions();
startSearch();
provide(page, {
  request: answerWith(
    (path) =>
      new Promise((resolve, reject) => {
        asked.push({
          path,
          answer: (reply) => (reply instanceof Error ? reject(reply) : resolve({ ok: true, ...reply })),
        });
      }),
  ),
});

beforeEach(() => {
  asked = [];
  vi.clearAllMocks();
  vi.mocked(playLink).mockResolvedValue({ ok: true });
  vi.mocked(infoForLink).mockReturnValue(new Promise(() => {}));
  localStorage.clear();
  state.libraryRawFiles = [{ name: 'Band - Eigenes Lied.mp3' }, { name: 'Lied ohne Band.mp3' }];
  Object.assign(window, { KavoronSofort: {} });
  closeSearch();
  openSearch();
  found.tab = 'all';
  searchFor('');
});

describe('hits', () => {
  it('come from the newest text only, whatever arrives last', async () => {
    type('alt');
    type('neu');
    await answer('neu', { 'discover/search': { results: [song('Neu')] } });
    await answer('alt', {
      'discover/search': { results: [song('Alt')] },
      platform: { tracks: [song('Alt')] },
    });
    expect(titles()).toEqual(['Neu', '„neu“ abspielen']);
  });

  it('are asked for once the user stops typing, on each platform too', () => {
    asked = [];
    for (const text of ['li', 'lie', 'lied']) searchFor(text);
    expect(asked).toEqual([]);
    vi.advanceTimersByTime(220);
    expect(asked.map(({ path }) => path.replace(/.*q=/, ''))).toEqual(['lied', 'lied', 'lied', 'lied']);
  });

  it('load pictures from the web only', async () => {
    type('bild');
    const covers = ['https://x.test/a.png', 'file:///C:/a.png'].map((cover) => ({ ...song('Bild'), cover }));
    await answer('bild', { 'discover/search': { results: covers.toReversed() } });
    const pictures = [...byId('ksBody').querySelectorAll('img')].map((picture) => picture.src);
    expect(new Set(pictures)).toEqual(new Set(['https://x.test/a.png']));
  });

  it('stay the same elements while more is typed, and while others arrive around them', async () => {
    type('li');
    await answer('li', { 'discover/search': { results: [song('X'), song('A'), song('B')] } });
    const row = (title: string) =>
      [...byId('ksBody').querySelectorAll('.row-title')]
        .find(({ textContent }) => textContent === title)
        ?.closest('.ks-row');
    const before = row('B');
    press('ArrowDown');
    press('ArrowDown');
    press('ArrowDown');
    expect(before?.classList.contains('sel')).toBe(true);
    searchFor('lie');
    expect(row('B')).toBe(before);
    type('lied');
    await answer('lied', { 'discover/search': { results: [song('X'), song('B'), song('C')] } });
    expect(row('B')).toBe(before);
    expect(before?.getAttribute('data-i')).toBe('1');
  });

  it('of the library are there at once; a text of one letter and a link find nothing', async () => {
    searchFor('lied BAND');
    expect(found.lib).toEqual(['Band - Eigenes Lied.mp3', 'Lied ohne Band.mp3']);
    await answer('lied BAND', { 'src=sc': { tracks: [song('SC')] } });
    searchFor('l');
    expect(titles()).toEqual(['„l“ abspielen']);
    asked = [];
    for (const text of ['l', 'www.lied.de', 'https://lied']) type(text);
    expect([found.lib, asked]).toEqual([[], []]);
    type('www.lied de');
    expect(asked).toHaveLength(4);
  });

  it('of the library hold each song once, and no stream only for what stands behind its name', () => {
    const likes = ['Band - Eigenes Lied.ytstream~x', 'Wer - Traum.ytstream~Lied'];
    Object.assign(state, { favoritesCache: likes });
    searchFor('lied');
    expect(found.lib).toEqual(['Band - Eigenes Lied.mp3', 'Lied ohne Band.mp3']);
    searchFor('trau');
    expect(found.lib).toEqual(['Wer - Traum.ytstream~Lied']);
    Object.assign(state, { favoritesCache: [] });
  });

  it('of all 200 are drawn, a part with each frame', async () => {
    type('viele');
    press('Tab');
    const results = Array.from({ length: 200 }, (_, index) => song(`Lied ${index}`));
    await answer('viele', { 'discover/search': { results } });
    const count = () => byId('ksBody').querySelectorAll('.ks-row').length;
    expect(count()).toBeLessThan(50);
    vi.advanceTimersByTime(500);
    expect(count()).toBe(200);
    expect(titles()[199]).toBe('Lied 199');
  });

  it('that are missing say why, also to those who only hear it', async () => {
    const heard = () => [...(document.querySelector('#kavSearch [role="status"]')?.children ?? [])];
    const said = () => heard().map(({ textContent }) => textContent);
    type('xyz');
    await answer('xyz', { api: new Error('offline') });
    expect(byId('ksBody').textContent).toContain('Server nicht erreichbar');
    expect(said()).toEqual(['Alles', expect.stringContaining('Server nicht erreichbar')]);
    press('Tab', { shiftKey: true });
    expect(said()).toEqual(['Meine Bibliothek', 'Keine Treffer für „xyz“']);
    press('Tab', { shiftKey: true });
    await answer('xyz', { 'src=yt': { ok: false, error: 'YouTube ruht' } });
    expect(byId('ksBody').textContent).toContain('YouTube ruht');

    // Nobody has to do anything for another try.
    asked = [];
    vi.advanceTimersByTime(5000);
    await answer('xyz', { 'src=yt': { tracks: [song('Doch')] } });
    expect(titles()).toContain('Doch');
  });

  it('of a former user are gone', async () => {
    setAuthUser({ id: 1, name: 'A', email: '' });
    addRecent('geheim');
    type('lied');
    setAuthUser({ id: 2, name: 'B', email: '' });
    await answer('lied', { 'discover/search': { results: [song('Fremd')] } });
    expect([found.q, found.tracks, recentSearches()]).toEqual(['', [], []]);
  });
});

it.each<[what: string, text: string, keys: string[], call: unknown[]]>([
  ['the text when nothing is chosen', 'lied', ['Enter'], ['listen', '', 'lied']],
  [
    'a link that is still being read',
    'https://a.b/c',
    ['Enter'],
    ['playLink', 'https://a.b/c', expect.anything()],
  ],
  ['all tracks from the top hit', 'lied', ['ArrowDown', 'Enter'], ['playSongs', [song('A'), song('B')], 0]],
  [
    'from a row',
    'lied',
    ['Tab', 'ArrowDown', 'ArrowDown', 'Enter'],
    ['playSongs', [song('A'), song('B')], 1],
  ],
  ['one song with Space', 'lied', ['ArrowDown', ' '], ['listen', 'Band', 'A']],
  [
    'a platform’s hits',
    'lied',
    ['Tab', 'Tab', 'Tab', 'Tab', 'ArrowDown', 'Enter'],
    ['playSongs', [song('SC')], 0],
  ],
])('plays by keyboard: %s', async (_, text, keys, call) => {
  type(text);
  await answer(text, {
    'discover/search': { results: [song('A'), song('B')] },
    'src=sc': { tracks: [song('SC')] },
  });
  for (const key of keys) press(key);
  await settle();
  expect(played()).toEqual([call]);
  expect(found.open).toBe(false);
});

it.each<[text: string, reply: Partial<LinkInfo>]>([
  ['Server nicht erreichbar', { unanswered: true }],
  ['Server nicht erreichbar', { httpStatus: 503 }],
  ['Link nicht abspielbar', { httpStatus: 200 }],
])('says "%s" of a link with the answer %o', async (text, reply) => {
  vi.mocked(infoForLink).mockResolvedValue({ ok: false, ...reply });
  type(`https://lied/${Object.values(reply)}`);
  await vi.waitFor(() => expect(byId('ksBody').textContent).toContain(text));
});

it('leaves Space to the text while no song is chosen', () => {
  type('zwei');
  expect(press(' ')).toBe(true);
});

it('remembers eight searches, no links, and none twice', () => {
  for (const text of ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'B', ' ', 'www.x.de', 'i']) addRecent(text);
  expect(recentSearches()).toEqual(['i', 'B', 'h', 'g', 'f', 'e', 'd', 'c']);
  searchFor('');
  press('ArrowDown');
  press('ArrowDown');
  press('Enter');
  expect(found.q).toBe('B');
});

it.each([
  [2_333_333, '2,3 Mio. Fans'],
  [999_999, '1000 Tsd. Fans'],
  [999, '999 Fans'],
  [0, ''],
])('writes %i fans as "%s"', (fans, text) => {
  expect(fansText(fans)).toBe(text);
});

describe('suggestions of the sidebar’s field', () => {
  const popover = () => byId('discoverDropdown');
  const suggest = (text: string) => {
    byId('sidebarQuery', HTMLInputElement).value = text;
    handleDiscoverInput(text);
    vi.advanceTimersByTime(250);
  };

  it('show the newest text’s hits and play them', async () => {
    suggest('alt');
    suggest('neu');
    await answer('neu', { 'discover/search': { results: [song('A'), song('B')] } });
    await answer('alt');
    expect(popover().textContent).toContain('Titel');
    popover().querySelectorAll<HTMLElement>('.row')[1]?.click();
    expect(played()).toEqual([['playSongs', [song('A'), song('B')], 1]]);
    expect(popover().classList.contains('show')).toBe(false);
  });

  it('say that there are none, and hide for a text of one letter', async () => {
    suggest('xyz');
    await answer('xyz', { api: new Error('offline') });
    expect(popover().textContent).toContain('Keine Treffer für „xyz“');
    expect(popover().classList.contains('show')).toBe(true);
    suggest('x');
    expect(popover().classList.contains('show')).toBe(false);
  });
});
