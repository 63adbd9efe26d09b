// @vitest-environment happy-dom
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Account, Music } from '../../../../dev/server/accounts';
import type { Fault } from '../../../../dev/server/faults';
import { type PracticeServer, startPracticeServer } from '../../../../dev/server/server';
import { openEmptyPage } from '../../../../test/page';

type Modules = typeof import('../../core/page') &
  typeof import('../playlist-menu/manage-playlists') &
  typeof import('../playlist-menu/playlist-menu') &
  typeof import('../library/track-lists') &
  typeof import('./playlists-list') &
  typeof import('./playlist-previews') &
  typeof import('./add-to-playlist') &
  typeof import('../../core/session');
let modules: Modules;
let page: Modules['page'];
let server: PracticeServer;
let music: Music;

const [A, B, C, D] = ['Band - A.mp3', 'Band - B.mp3', 'Band - C.mp3', 'Band - D.mp3'] as const;

/** What the user answers to the dialogs, in their order: a text, or the number of a choice. */
let answers: (string | number)[] = [];
let told: string[] = [];

const byId = (id: string) => document.getElementById(id) ?? document.body;
const playlists = () =>
  Object.fromEntries(
    Array.from(music.playlists, ([name, { tracks }]) => [name, tracks.map((track) => track[7]).join('')]),
  );

function signInAs(account: Account): void {
  modules.storeToken(server.world.signIn(account));
  modules.setAuthUser(account.user);
}

beforeAll(async () => {
  server = await startPracticeServer({ accounts: ['leer', 'jonas'] });
  const account = server.world.account('leer');
  if (!account) throw new Error('No account');
  ({ music } = account);
  Object.assign(window, { KavoronConfig: { serverAddress: server.address } });
  openEmptyPage();
  await import('../../modules');
  modules = {
    ...(await import('../../core/page')),
    ...(await import('../playlist-menu/manage-playlists')),
    ...(await import('../playlist-menu/playlist-menu')),
    ...(await import('../library/track-lists')),
    ...(await import('./playlists-list')),
    ...(await import('./playlist-previews')),
    ...(await import('./add-to-playlist')),
    ...(await import('../../core/session')),
  };
  ({ page } = modules);
  signInAs(account);
  (await import('../../server/api')).startHost();
  (await import('./sidebar-playlists')).startSidebarPlaylists();
  (await import('./playlists')).startPlaylists();
  (await import('../playlist-detail/playlist-detail')).startPlaylistDetail();
  (await import('../playlist-menu/playlist-menu')).startPlaylistMenu();
  (await import('../files-to-likes/files-to-likes')).startFilesToLikes();
});
afterAll(() => server.stop());

beforeEach(async () => {
  await modules.tracksSent(['Rock', 'Pop']);
  page.closePlaylistDetail();
  [answers, told] = [[], []];
  modules.provide(page, {
    showToast: (text) => void told.push(text),
    showPromptText: async () => String(answers.shift()),
    showConfirm: async () => true,
    showChoice: async (_, choices) => choices[Number(answers.shift())] ?? null,
  });
  music.library.clear();
  for (const name of [A, B, C, D]) music.library.set(name, { name, modified: 1, size_mb: 1, duration_s: 1 });
  music.playlists.clear();
  for (const [name, tracks] of Object.entries({ Rock: [A, B], Pop: [B, C], Leer: [], Favoriten: [D] })) {
    music.playlists.set(name, { tracks, isPublic: false });
  }
});

const press = (row: number, key: string) =>
  document
    .querySelectorAll('#playlistTracks .row')
    [row]?.dispatchEvent(
      new KeyboardEvent('keydown', { key, altKey: key !== 'Delete', bubbles: true, cancelable: true }),
    );

const CUT: Fault = { cut: true };
const LISTS = 'GET /api/playlists';
const TRACKS = 'GET /api/playlists/tracks';
const [TO_NEW, TO_POP, MOVE, COPY] = [0, 1, 0, 1];

describe('whatever goes wrong, the user hears of it and no playlist changes', () => {
  const taken = 'Es gibt schon eine Playlist mit diesem Namen';
  it.each<[action: keyof Modules, answers: (string | number)[], route: string, fault: Fault, text: string]>([
    ['movePlaylist', [TO_POP, MOVE], LISTS, CUT, 'Verschieben fehlgeschlagen'],
    ['movePlaylist', [TO_POP, MOVE], TRACKS, { status: 500 }, 'Verschieben fehlgeschlagen'],
    [
      'movePlaylist',
      [TO_POP, MOVE],
      'POST /api/playlists/add_tracks_bulk',
      { status: 507, error: 'Voll' },
      'Voll',
    ],
    ['movePlaylist', [TO_NEW, 'ROCK', MOVE], '', {}, taken],
    ['duplicatePlaylist', ['Pop'], LISTS, { html: true }, 'Duplizieren fehlgeschlagen'],
    ['duplicatePlaylist', ['Neu'], TRACKS, CUT, 'Duplizieren fehlgeschlagen'],
    ['duplicatePlaylist', ['pop'], '', {}, taken],
    ['renamePlaylist', ['POP'], '', {}, taken],
    ['deletePlaylist', [], 'POST /api/playlists/delete', { status: 403, error: 'Gesperrt' }, 'Gesperrt'],
  ])('%s %j, with %s %j', async (action, given, route, fault, text) => {
    const before = playlists();
    const lift = route ? server.fault(route, fault) : () => {};
    answers = given;
    await Reflect.apply(modules[action] as (name: string) => Promise<void>, undefined, ['Rock']);
    lift();
    expect([told[0], playlists()]).toEqual([text, before]);
  });

  it('stores no order over tracks that the server has left out', async () => {
    const ask = page.request;
    vi.spyOn(page, 'request').mockImplementation((path, options) =>
      path.startsWith('/api/playlists/tracks') ? Promise.resolve({ ok: true }) : ask(path, options),
    );
    const before = playlists();
    expect(await modules.changeTracks({ list: 'Rock', order: [B, A] })).toMatchObject({ ok: false });
    expect(playlists()).toEqual(before);
    vi.mocked(page.request).mockRestore();
  });

  it('keeps a playlist of which not every track arrived', async () => {
    music.library.delete(A);
    answers = [TO_POP, MOVE];
    await modules.movePlaylist('Rock');
    expect(told).toEqual(['Nicht alle Titel kamen an – das Original wurde behalten']);
    expect(playlists()).toMatchObject({ Rock: 'AB', Pop: 'BC' });
  });
});

it.each([
  ['Rock', [TO_POP, MOVE], { Pop: 'BCA', Leer: '', Favoriten: 'D' }, '„Rock“ ist jetzt in „Pop“'],
  ['Rock', [TO_POP, COPY], { Rock: 'AB', Pop: 'BCA', Leer: '', Favoriten: 'D' }, 'Titel in „Pop“ kopiert'],
  [
    'Leer',
    [TO_NEW, 'Neu', MOVE],
    { Rock: 'AB', Pop: 'BC', Favoriten: 'D', Neu: '' },
    '„Leer“ ist jetzt in „Neu“',
  ],
  // The likes are never asked for: they stay.
  [
    'Favoriten',
    [TO_NEW, 'Neu'],
    { Rock: 'AB', Pop: 'BC', Leer: '', Favoriten: 'D', Neu: 'D' },
    'Titel in „Neu“ kopiert',
  ],
])('moves or copies %s by %j', async (name, given, after, text) => {
  answers = given;
  await modules.movePlaylist(name);
  expect([playlists(), told]).toEqual([after, [text]]);
});

describe('an open playlist', () => {
  const drawn = () =>
    [...document.querySelectorAll('#playlistTracks .row-title')].map((row) => row.textContent).join('');
  it('shows and changes the one that was opened last, however late the other answers', async () => {
    const lift = server.fault(TRACKS, { delay: 150, times: 1 });
    const late = page.openPlaylist('Rock');
    await page.openPlaylist('Pop');
    lift();
    press(0, 'ArrowDown');
    await late;
    await vi.waitFor(() => expect(playlists()).toMatchObject({ Rock: 'AB', Pop: 'CB' }));
    expect(drawn()).toBe('CB');
  });

  it('keeps what another device has changed when it stores an order', async () => {
    music.playlists.set('Rock', { tracks: [A, B, C], isPublic: false });
    await page.openPlaylist('Rock');
    music.playlists.set('Rock', { tracks: [A, C, D], isPublic: false });
    press(2, 'ArrowUp');
    press(1, 'ArrowUp');
    expect(drawn()).toBe('CAB');
    await vi.waitFor(() => expect([playlists()['Rock'], drawn()]).toEqual(['CAD', 'CAD']));
  });

  it('keeps a track that is added while a new order is on its way', async () => {
    await page.openPlaylist('Rock');
    const { setPlaylistTracks } = modules.API;
    vi.spyOn(modules.API, 'setPlaylistTracks').mockImplementationOnce(async (...order) => {
      await modules.changeTracks({ list: 'Rock', add: [C] });
      return setPlaylistTracks(...order);
    });
    press(0, 'ArrowDown');
    await modules.tracksSent(['Rock']);
    expect(playlists()['Rock']).toBe('BAC');
  });

  const notSaved = 'Reihenfolge konnte nicht gespeichert werden';
  it.each<[key: string, route: string, fault: Fault, meanwhile: string, after: string, texts: string[]]>([
    ['ArrowDown', 'POST /api/playlists/set_tracks', { status: 500 }, 'BA', 'AB', [notSaved]],
    // The server had done it when the connection broke.
    ['ArrowDown', 'POST /api/playlists/set_tracks', CUT, 'BA', 'BA', []],
    ['Delete', 'POST /api/playlists/remove_track', CUT, 'B', 'B', []],
    [
      'Delete',
      'POST /api/playlists/remove_track',
      { status: 500 },
      'B',
      'AB',
      ['Titel konnte nicht entfernt werden'],
    ],
  ])(
    'shows after %s, with %s %j, what the server has',
    async (key, route, fault, meanwhile, after, texts) => {
      await page.openPlaylist('Rock');
      const lift = server.fault(route, fault);
      press(0, key);
      expect(drawn()).toBe(meanwhile);
      await modules.tracksSent(['Rock']);
      await vi.waitFor(() => expect([drawn(), playlists()['Rock'], told]).toEqual([after, after, texts]));
      lift();
    },
  );

  it('says why there are no tracks, instead of showing an empty playlist', async () => {
    const lift = server.fault(TRACKS, CUT);
    music.playlists.set('Jazz', { tracks: [A], isPublic: false });
    await page.openPlaylist('Jazz');
    expect(byId('playlistNote').textContent).toContain('Playlist konnte nicht geladen werden');
    lift();
    document.querySelector<HTMLElement>('#playlistNote .btn')?.click();
    await vi.waitFor(() => expect(drawn()).toBe('A'));
  });
});

it('removes one track by a double click, not also the one that follows', async () => {
  await page.openPlaylist('Rock');
  for (const detail of [1, 2]) {
    document
      .querySelector('#playlistTracks [data-click^="remove"]')
      ?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  }
  await vi.waitFor(() => expect(playlists()['Rock']).toBe('B'));
  await modules.tracksSent(['Rock']);
  expect(playlists()['Rock']).toBe('B');
});

it('makes one playlist however often the button is pressed, and says that it works', async () => {
  const lift = server.fault('POST /api/playlists/create', { delay: 50, cut: true });
  const field = byId('newPlaylistName') as HTMLInputElement;
  field.value = 'Neu';
  const pressed = [modules.createPlaylist(), modules.createPlaylist()];
  expect(document.querySelector('#view-playlists .busy')).not.toBeNull();
  await Promise.all(pressed);
  lift();
  expect([playlists()['Neu'], field.value, told]).toEqual(['', '', []]);
  expect(document.querySelector('#view-playlists .busy')).toBeNull();
});

it.each<[fault: Fault, played: string]>([
  [{}, 'ABC'],
  [{ delay: 1500 }, 'AB'],
  [CUT, 'AB'],
])('plays what it knows of a playlist, unless the server says more in time: %j', async (fault, played) => {
  const setQueue = vi.fn((_: readonly string[]) => new Promise<never>(() => {}));
  modules.provide(modules.API, { setQueue });
  await modules.readTracks('Rock');
  music.playlists.set('Rock', { tracks: [A, B, C], isPublic: false });
  const lift = server.fault(TRACKS, fault);
  void modules.playPlaylist('Rock');
  await vi.waitFor(() => expect(setQueue).toHaveBeenCalledOnce());
  lift();
  expect(setQueue.mock.lastCall?.[0].map((name) => name[7]).join('')).toBe(played);
});

it('lets Tab pass a list that has no rows', async () => {
  byId('newPlaylistName').focus();
  const stops: number[] = [];
  for (const playlists of [[], ['Rock']]) {
    music.playlists.clear();
    for (const name of playlists) music.playlists.set(name, { tracks: [A], isPublic: false });
    await page.refreshPlaylists();
    stops.push(byId('playlistsList').tabIndex);
  }
  expect(stops).toEqual([-1, 0]);
});

it('names in an empty playlist an entry that the menu of a track has', async () => {
  await page.openPlaylist('Leer');
  const { showTrackContextMenu } = await import('../../frame/track-menu/track-menu');
  showTrackContextMenu(new MouseEvent('contextmenu'), A);
  const entries = [...byId('trackContextMenu').children].map(({ textContent }) => textContent);
  expect(entries).toContain(/„(.+)“/.exec(byId('playlistNote').textContent ?? '')?.[1]);
});

it('is a stop of the Tab key only while there are playlists', async () => {
  const stops: number[] = [];
  for (const names of [[], ['Rock']]) {
    music.playlists.clear();
    for (const name of names) music.playlists.set(name, { tracks: [], isPublic: false });
    await page.refreshPlaylists();
    stops.push(byId('playlistsList').tabIndex);
  }
  expect(stops).toEqual([-1, 0]);
});

it('finds each playlist by its row, whatever its name is made of', async () => {
  for (const name of ['M\udce4rz', 'Zeile\r\n"neu"', 'Grün %ud 100%25 🎸'])
    music.playlists.set(name, { tracks: [], isPublic: false });
  await page.refreshPlaylists();
  const rows = [...document.querySelectorAll('#playlistsList [data-pl]')];
  expect(new Set(rows.map(modules.nameOf))).toEqual(new Set(music.playlists.keys()));
  expect(rows.map((row) => row.getAttribute('data-pl'))).toContain(encodeURIComponent('Grün %ud 100%25 🎸'));
});

it('closes the open playlist when another device has deleted it', async () => {
  await page.openPlaylist('Rock');
  music.playlists.delete('Rock');
  document.querySelector('#view-playlists')?.classList.add('active');
  await page.refreshPlaylists();
  expect([byId('playlistDetail').hidden, told]).toEqual([true, ['Diese Playlist gibt es nicht mehr']]);
});

it("calls the likes by a word of the user's language, and by their own name to the server", async () => {
  const t = (text: string) => (text === 'Favoriten' ? 'Favorites' : text);
  vi.stubGlobal('KavoronI18n', { lang: 'en', t, tf: t });
  byId('sidebarPlaylistsToggle').click();
  await page.openPlaylist('Favoriten');
  await page.refreshPlaylists();
  page.openPlaylistMenu(new MouseEvent('click'), 'Favoriten');
  const places = ['sidebarPlaylists', 'playlistsList', 'playlistDetailTitle', 'playlistContextMenu'];
  const shown = () =>
    places.map((id) =>
      byId(id)
        .textContent.match(/Favorit(en|es)/g)
        ?.join(),
    );
  expect(shown()).toEqual(['Favorites', 'Favorites', 'Favorites', 'Favorites']);

  let offered: readonly string[] = [];
  modules.provide(page, {
    async showChoice(_, choices) {
      offered = choices;
      return choices.find((choice) => choice === 'Favorites') ?? null;
    },
  });
  await modules.addToPlaylistPrompt(A);
  await modules.tracksSent(['Favoriten']);
  expect(playlists()['Favoriten']).toBe('DA');

  // The user's own playlist of that name must not be taken for them.
  music.playlists.set('Favorites', { tracks: [], isPublic: false });
  await page.refreshPlaylists();
  await modules.addToPlaylistPrompt(B);
  expect(offered).toContain('Favoriten');
  await modules.tracksSent(['Favorites']);
  expect(playlists()).toMatchObject({ Favoriten: 'DA', Favorites: 'B' });
  vi.unstubAllGlobals();
});

it('counts streamed songs as 0 minutes', async () => {
  music.playlists.set('Stream', { tracks: ['Band - A.ytstream~x'], isPublic: false });
  await page.openPlaylist('Stream');
  await vi.waitFor(() => expect(byId('playlistDetailMeta').textContent).toBe('1 Titel · 0 Min'));
});

it('puts no song into the likes a second time under another name', async () => {
  await page.refreshPlaylists();
  modules.provide(page, {
    showChoice: async (_, choices) => choices.find((choice) => choice === 'Favoriten') ?? null,
  });
  await modules.readTracks('Favoriten');
  await modules.addToPlaylistPrompt(D.replace('.mp3', '.ytstream~x'));
  await modules.tracksSent(['Favoriten']);
  expect(playlists()['Favoriten']).toBe('D');
});

it('likes the downloaded files once, the oldest first, and tries again after a failure', async () => {
  const files = Array.from({ length: 260 }, (_, age) => `Band - ${age}.mp3`);
  for (const [age, name] of [...files.entries()].reverse()) {
    music.library.set(name, { name, modified: 10 + age, size_mb: 1, duration_s: 1 });
  }
  music.library.set('Notizen.txt', { name: 'Notizen.txt', modified: 5, size_mb: 1, duration_s: 1 });
  const thanks = () => document.querySelector('.thanks-result')?.textContent;

  const lift = server.fault('POST /api/playlists/add_tracks_bulk', { status: 500 });
  await window.KavoronDanke?.run();
  lift();
  expect([playlists()['Favoriten'], thanks()]).toEqual(['D', undefined]);

  await window.KavoronDanke?.run();
  expect(music.playlists.get('Favoriten')?.tracks).toEqual([D, A, B, C, ...files]);
  expect(thanks()).toContain('263 Songs');

  document.querySelector('.thanks')?.remove();
  await window.KavoronDanke?.run();
  expect(thanks()).toBeUndefined();
});

it('thanks nobody for the move to streaming who never had a file, and looks only once', async () => {
  const mark = `kavoron_danke_stream_v1_${modules.state.currentAuthUser?.id}`;
  localStorage.removeItem(mark);
  music.library.clear();
  await window.KavoronDanke?.run();
  expect([localStorage.getItem(mark), document.querySelector('.thanks')]).toEqual(['1', null]);
});

it('shows and changes nothing of the former user when another one signs in', async () => {
  const jonas = server.world.account('jonas');
  if (!jonas) throw new Error('No account');
  for (const [name, track] of music.library) jonas.music.library.set(name, track);
  jonas.music.playlists.set('Rock', { tracks: [A], isPublic: false });
  await page.openPlaylist('Rock');
  const lift = server.fault(TRACKS, { delay: 100 });
  press(0, 'ArrowDown');
  // The program has asked for the tracks as they are, and has yet to store their new order.
  await new Promise((resolve) => setTimeout(resolve, 30));
  signInAs(jonas);
  await vi.waitFor(() => expect(byId('playlistsList').textContent).toContain('Küchenradio'));
  await new Promise((resolve) => setTimeout(resolve, 200));
  lift();
  expect(byId('playlistsList').textContent).not.toContain('Pop');
  expect(jonas.music.playlists.get('Rock')?.tracks).toEqual([A]);
  expect(playlists()['Rock']).toBe('AB');
});
