// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { append, html } from '../../ui/markup/markup';
import { closePages } from '../../ui/overlays/layers';
import { startArtists } from './artists';
import { fittingCount } from './row-grid';

/**
 * Opens artists' pages in a simulated page, with answers looked up by the artist's name, and reads
 * the result from the elements. `asked` records each request, which shows when a remembered page
 * was used instead. Before each test the user changes and the pages close, so that no reply and no
 * way back is left over. Several tests hold an answer back and release it later, to check what
 * happens after the user has gone on.
 */
const text = (id: string) => document.getElementById(id)?.textContent?.trim();
const own = () => [...document.querySelectorAll('#artistOwn .row-title')].map((row) => row.textContent);
const isOpen = () => document.getElementById('fyArtistPage')?.classList.contains('show');
const press = (selector: string) => document.querySelector<HTMLElement>(`#fyArtistPage ${selector}`)?.click();

/** What the server answers, by the last part of the path. */
let answers: Record<string, object | Promise<object>> = {};
const asked: string[] = [];

/**
 * Albums, top songs and listeners are left out, so the page also has to cope with a reply that
 * lacks them.
 */
const reply = (name: string, tracks: string[] = [], others: string[] = []) => ({
  ok: true,
  artist: { name, fans: 2000 },
  in_library: tracks,
  related: others.map((other) => ({ name: other })),
});

beforeAll(() => {
  // `startArtists` puts its page after `fsPlayer`, so the elements have to exist first.
  openEmptyPage();
  append(document.getElementById('fsPlayer') ?? document.body, html`<p id="fsArtist"></p>`);
  startArtists();
  provide(page, {
    request: answerWith((path) => {
      // The path ends in "?name=…", encoded, so what follows the last equals sign is the name.
      const wanted = decodeURIComponent(path.split('=').at(-1) ?? '');
      asked.push(wanted);
      return answers[wanted] ?? { ok: false, httpStatus: 400 };
    }),
  });
});
beforeEach(() => {
  // Nothing is remembered from the test before.
  setAuthUser(null);
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  closePages();
  asked.length = 0;
});

it('shows the name at once, never a late answer under another one, and remembers each', async () => {
  let answerA = (_: object) => {};
  answers = { A: new Promise((resolve) => (answerA = resolve)), B: reply('B', ['B - Lied.mp3']) };
  page.openArtistPage('A');
  // The head is drawn before the request is awaited, so this holds at once.
  expect([text('artistName'), text('artistLine')]).toEqual(['A', 'Lädt …']);
  page.openArtistPage('B');
  await vi.waitFor(() => expect(text('artistLine')).toBe('2 Tsd. Fans · 1 Titel in deiner Bibliothek'));
  answerA(reply('A'));
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([text('artistName'), own()]).toEqual(['B', ['Lied']]);
  // Replies are kept by the name in lower case: "b" finds that of "B", nothing more is asked, and
  // the spelling of the reply is shown.
  page.openArtistPage('b');
  expect([text('artistName'), asked]).toEqual(['B', ['A', 'B']]);
});

it('leads back from artist to artist, and then to where the user was', async () => {
  answers = { A: reply('A', [], ['B']), B: reply('B') };
  page.openArtistPage('A');
  await vi.waitFor(() => expect(document.querySelector('#artistRelated .tile')).toBeTruthy());
  press('#artistRelated .tile');
  await vi.waitFor(() => expect(text('artistLine')).toBe('2 Tsd. Fans'));
  expect(text('artistName')).toBe('B');
  // A is remembered, so going back draws it without a request.
  press('#artistBack');
  expect([text('artistName'), isOpen()]).toEqual(['A', true]);
  // The way is empty now, so the same button closes the page.
  press('#artistBack');
  expect(isOpen()).toBe(false);
});

it("never shows one user's songs to the next, not even those that were still on their way", async () => {
  let answer = (_: object) => {};
  answers = { A: new Promise((resolve) => (answer = resolve)) };
  page.openArtistPage('A');
  setAuthUser({ id: 2, name: 'Jonas', email: '' });
  expect(isOpen()).toBe(false);
  // `askArtist` took hold of the first user's store before it waited, so this late reply can't
  // land in the second user's.
  answer(reply('A', ['A - Lenas Lied.mp3']));
  await new Promise((resolve) => setTimeout(resolve, 20));
  answers = { A: reply('A', ['A - Jonas Lied.mp3']) };
  page.openArtistPage('A');
  await vi.waitFor(() => expect(own()).toEqual(['Jonas Lied']));
});

it('says why there is no page, and shows what the user owns all the same', async () => {
  state.libraryRawFiles = [{ name: 'Alt - Eins.mp3' }, { name: 'Neu - Zwei.mp3' }] as never;
  // "Alt - Eins" is also in the library under another ending and must be listed once.
  state.favoritesCache = ['Alt - Drei.ytstream~x', 'Alt - Eins.ytstream~y'];
  const note = async (name: string, answer: object) => {
    answers = { [name]: answer };
    page.openArtistPage(name);
    // Can't be met by the error of the call before, since opening an unknown artist first replaces
    // the note with waiting rows.
    await vi.waitFor(() => expect(document.querySelector('#artistNote .error')).toBeTruthy());
    return document.querySelector('#artistNote p')?.textContent;
  };
  // A 404 is read as a server without the route, a 400 as an artist that it doesn't know, and a
  // 503 as no connection.
  expect(await note('Alt', { ok: false, httpStatus: 404 })).toBe(
    '„Für dich“ ist auf dem Server noch nicht eingebaut.',
  );
  expect(own()).toEqual(['Eins', 'Drei']);
  expect(await note('Niemand', { ok: false, httpStatus: 400 })).toBe('Künstler nicht gefunden.');
  expect(own()).toEqual([]);
  expect(await note('Neu', { ok: false, httpStatus: 503 })).toBe('Server nicht erreichbar');
});

it('shows four rows of songs, but of a single column more', () => {
  // A single column holds up to 8 songs, three columns hold 4 rows, so 12. Fewer songs are all
  // shown, as with 6 and 5.
  expect([fittingCount(1, 6), fittingCount(1, 20), fittingCount(3, 20), fittingCount(3, 5)]).toEqual([
    6, 8, 12, 5,
  ]);
});
