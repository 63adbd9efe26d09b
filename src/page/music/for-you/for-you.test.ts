// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import type { PageOperations } from '../../core/page';
import { RequestFailed } from '../../core/request';
import { setAuthUser } from '../../core/session';
import { firstArtist, rel } from './feed-texts';

vi.mock('../instant/instant-play');

const song = (artist: string, title: string) => ({ artist, title });
const FEED = {
  ok: true,
  shelves: [
    { id: 'for_you', title: 'Für dich', items: [song('Mira feat. Ada', 'Eins'), null, song('Ben', 'Zwei')] },
    { id: 'albums', type: 'albums', title: 'Alben', items: [{ id: 1, title: 'Platte', artist: 'MIRA' }] },
    {
      id: 'mix',
      title: 'Mix',
      items: [
        { ...song('Ben', 'Drei'), in_library: true, library_name: 'Ben - Drei.mp3' },
        song('Ben', 'Zwei'),
      ],
    },
    { id: 'artists', type: 'artists', title: 'Künstler', items: [{ id: 2, name: 'Mira' }] },
    'Unsinn',
  ],
};

let page: PageOperations;
/** What the server answers, by the beginnings of paths. */
let answers: Record<string, () => object | Promise<object>>;
const request = vi.fn(
  answerWith(
    (path) => answers[Object.keys(answers).find((key) => path.startsWith(key)) ?? '']?.() ?? { ok: false },
  ),
);
const toast = vi.fn();

const titles = () =>
  [...document.querySelectorAll('#fyShelves > section h2')].map(({ textContent }) => textContent);
const songsOn = (title: string) =>
  [...document.querySelectorAll('#fyShelves > section')]
    .find((section) => section.querySelector('h2')?.textContent === title)
    ?.querySelectorAll<HTMLElement>('.shelf > *') ?? [];
const asked = (path: string) => request.mock.calls.filter(([called]) => called.startsWith(path)).length;
const hasNote = () =>
  document.getElementById('homeRecommendations')?.textContent?.includes('konnten nicht geladen werden');
let users = 0;
const changeUser = () => setAuthUser({ id: ++users, name: 'Wer', email: '' });

async function chooseFor(item: Element | undefined, entry: string): Promise<void> {
  item?.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true, cancelable: true }));
  const entries = [...document.querySelectorAll<HTMLElement>('#feedMenu button')];
  entries.find(({ textContent }) => textContent === entry)?.click();
  await vi.waitFor(() => expect(toast).toHaveBeenCalled());
}

beforeAll(async () => {
  openEmptyPage();
  await import('../../modules');
  const { provide, page: table } = await import('../../core/page');
  page = table;
  (await import('../../server/api')).startHost();
  (await import('../home/home')).startHome();
  (await import('./for-you')).startForYou();
  provide(page, { request, showToast: toast });
});
beforeEach(() => {
  vi.clearAllMocks();
  answers = { '/api/foryou/feed': () => FEED };
  changeUser();
});

it('shows the shelves, the songs heard last among them, and asks again after ten minutes or when told to', async () => {
  await Promise.all([page.loadHomeRecommendations(), window.KavoronForYou?.load()]);
  await vi.waitFor(() => expect(songsOn('Künstler')).toHaveLength(1));
  expect(titles()).toEqual(['Für dich', 'Alben', 'Zuletzt gehört', 'Mix', 'Künstler']);
  expect(songsOn('Für dich')).toHaveLength(2);
  await page.loadHomeRecommendations();
  expect(asked('/api/foryou/feed')).toBe(1);

  await window.KavoronForYou?.load(true);
  expect(toast).toHaveBeenCalledWith('Empfehlungen neu berechnet');
  vi.useFakeTimers({ now: Date.now() + 11 * 60_000, toFake: ['Date'] });
  await page.loadHomeRecommendations();
  vi.useRealTimers();
  expect(asked('/api/foryou/feed')).toBe(3);
});

it('plays a whole shelf from the song that was pressed', async () => {
  const { playSongs } = await import('../instant/instant-play');
  Object.assign(window, { KavoronSofort: {} });
  await page.loadHomeRecommendations();
  songsOn('Mix')[1]?.click();
  expect(playSongs).toHaveBeenCalledWith(
    [{ name: 'Ben - Drei.mp3' }, { ...song('Ben', 'Zwei'), cover: '' }],
    1,
  );
  Reflect.deleteProperty(window, 'KavoronSofort');
});

it('hides what the user doesn’t want only when the server has agreed', async () => {
  await page.loadHomeRecommendations();
  answers['/api/foryou/hide'] = () => ({ ok: false, error: 'Gerade nicht' });
  await chooseFor(songsOn('Für dich')[0], 'Mira nicht mehr vorschlagen');
  expect(toast.mock.calls).toEqual([['Gerade nicht']]);
  expect(titles()).toContain('Alben');

  answers['/api/foryou/hide'] = () => ({ ok: true });
  toast.mockClear();
  await chooseFor(songsOn('Für dich')[0], 'Mira nicht mehr vorschlagen');
  expect(toast.mock.calls).toEqual([['Wird nicht mehr vorgeschlagen']]);
  expect(titles()).toEqual(['Für dich', 'Mix', 'Zuletzt gehört']);
  expect(songsOn('Für dich')).toHaveLength(1);
  toast.mockClear();
  await chooseFor(songsOn('Für dich')[0], 'Diesen Titel nicht mehr vorschlagen');
  expect([titles(), songsOn('Mix').length]).toEqual([['Mix'], 1]);
});

it('shows nobody what was meant for another, be it on its way', async () => {
  await page.loadHomeRecommendations();
  changeUser();
  expect(titles()).not.toContain('Für dich');
  let arrive = (_: object) => {};
  answers['/api/foryou/feed'] = () =>
    new Promise((resolve) => {
      arrive = resolve;
    });
  const loading = page.loadHomeRecommendations();
  changeUser();
  arrive(FEED);
  await loading;
  expect(titles()).not.toContain('Für dich');
});

it('says that the first load failed, and keeps what is there when a later one does', async () => {
  answers['/api/foryou/feed'] = () => Promise.reject(new RequestFailed(new TypeError('Failed to fetch')));
  await page.loadHomeRecommendations();
  expect([titles(), hasNote()]).toEqual([[], true]);
  answers['/api/foryou/feed'] = () => FEED;
  await page.loadHomeRecommendations();
  expect([titles().length, hasNote()]).toEqual([5, false]);
  answers['/api/foryou/feed'] = () => ({ ok: false });
  await window.KavoronForYou?.load(true);
  expect([titles().length, hasNote()]).toEqual([5, false]);
});

it('gives way to the older shelves for good when the server answers with a page of another kind', async () => {
  await page.loadHomeRecommendations();
  answers = {
    '/api/foryou/feed': () => Promise.reject(new RequestFailed(new SyntaxError('<'), 502)),
    '/api/recommendations': () => ({
      ok: true,
      tracks: [{ title: 'Band - Lied (Official Video)', url: '' }],
    }),
  };
  await window.KavoronForYou?.load(true);
  const shown = () => document.querySelector('#homeRecommendations .row-title')?.textContent;
  await vi.waitFor(() => expect(shown()).toBe('Lied'));
  expect([titles(), document.querySelector('#view-download > #homeRecentSection')]).toEqual([
    [],
    expect.anything(),
  ]);
  await page.loadHomeRecommendations();
  expect(asked('/api/foryou/feed')).toBe(2);
  expect(window.KavoronForYou?.state.available).toBe(false);
});

it.each([
  ['Wellen & Wolken', 'Wellen'],
  ['Feather feat. Anna', 'Feather'],
  ['Trio ft Anna, Ben', 'Trio'],
  ['Trio (feat. Anna)', 'Trio'],
  ['Apache x Luna', 'Apache'],
  ['Kleine Nora X & Billy', 'Kleine Nora X'],
  ['Doktor X', 'Doktor X'],
  [' , & ', ' , & '],
  ['Äft', 'Äft'],
])('finds the first artist of "%s"', (text, artist) => {
  expect(firstArtist(text)).toBe(artist);
});

it.each([
  ['2026-03-02', 'erscheint bald'],
  ['2026-03-01', 'heute'],
  ['2026-02-28', 'gestern'],
  ['2026-02-23', 'vor 6 Tagen'],
  ['2026-02-22', '22.02.'],
  ['2025-03-02', '02.03.'],
  ['2025-03-01', '2025'],
  ['1999', '1999'],
  ['0000-00-00', ''],
])('says of a release on %s at any hour of the day: %s', (date, text) => {
  for (const hour of [0, 23]) expect(rel(date, new Date(2026, 2, 1, hour, 59))).toBe(text);
});
