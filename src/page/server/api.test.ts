// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type PracticeServer, startPracticeServer } from '../../../dev/server/server';

/** Loads the page's operations afresh, as they are on the host whose objects stand on the window. */
async function load() {
  // Fresh modules start the callback counter at 0 again, which the names `cb_0` to `cb_2` below
  // rely on, and keep one host's operations out of the next test.
  vi.resetModules();
  const { API, page, state } = await import('../core/page');
  await import('../player/playback/player-state');
  (await import('./api')).startHost();
  return { API, page, state };
}

beforeEach(() => localStorage.clear());
// A host object left on the window would still be there when the next test loads the page.
afterEach(() => {
  for (const name of ['Android', 'webkit', 'KavoronConfig']) Reflect.deleteProperty(window, name);
});

describe('on Android', () => {
  // One entry for each call of the bridge: the method's name, its arguments, and last the name of
  // the callback.
  const calls: string[][] = [];
  // Only records the call and never answers by itself; a test that awaits a reply has to call
  // `answer` first.
  const method =
    (name: string) =>
    (...args: string[]) =>
      void calls.push([name, ...args]);
  // Answers the call at this index, counted in the order of the calls, through the function that
  // `bridgeCall` put on the window under the callback's name.
  const answer = (call: number, text: string) => Reflect.get(window, calls[call]?.at(-1) ?? '')(text);

  beforeEach(() => {
    calls.length = 0;
    // The bridge has just these methods. `next` is left out, and the test of a lacking method
    // depends on that.
    const names = ['startDownload', 'setQueue', 'getAlbumArt', 'setEqualizerBand', 'getPlaylistTracks'];
    Object.assign(window, { Android: Object.fromEntries(names.map((name) => [name, method(name)])) });
  });

  it('hands everything to the phone app as text, with the callback last', async () => {
    const { API } = await load();
    // Nothing answers these three, so their promises stay open and must not be awaited. The bridge
    // is called before the operation returns, so `calls` is already filled.
    void API.startDownload('lied & co', 'mp3', '192', false);
    void API.setQueue(['A - "1".mp3', 'B.mp3'], 1);
    void API.setEqualizerBand(3, -4.5);
    // Lists travel as JSON, numbers and booleans as plain text. The download's last two arguments
    // before the callback are the defaults for the target server and the platform.
    expect(calls).toEqual([
      ['startDownload', 'lied & co', 'mp3', '192', 'false', '', 'youtube', 'cb_0'],
      ['setQueue', '["A - \\"1\\".mp3","B.mp3"]', '1', 'cb_1'],
      ['setEqualizerBand', '3', '-4.5', 'cb_2'],
    ]);
    // The bridge's table has no such operation, so callers must ask whether it exists.
    expect(API.reportPlay).toBeUndefined();
  });

  it('gives each call its own answer, in whatever order they come', async () => {
    const { API } = await load();
    // The second call is answered first, yet the results stand in the order of the calls: each
    // promise hangs on its own callback.
    const replies = Promise.all([API.getAlbumArt('a'), API.getAlbumArt('b')]);
    answer(1, '{"ok":true,"art":"b.png"}');
    answer(0, '{"ok":true,"art":"a.png"}');
    expect(await replies).toEqual([
      { ok: true, art: 'a.png' },
      { ok: true, art: 'b.png' },
    ]);
    // Each callback removes itself from the window once it is answered, so they don't pile up.
    expect(calls.some((call) => Reflect.has(window, call.at(-1) ?? ''))).toBe(false);
  });

  // A missing list, or an object in its place, turns `ok` to false. A single unfit entry is only
  // dropped, and a reply that had failed already stays failed but keeps its entries.
  it.each([
    ['{"ok":true}', false, []],
    ['{"ok":true,"tracks":{}}', false, []],
    ['{"ok":true,"tracks":["a",null]}', true, ['a']],
    ['{"ok":false,"tracks":["a"]}', false, ['a']],
  ])('takes no missing list for an empty one: %s', async (text, ok, tracks) => {
    const { API } = await load();
    const reply = API.getPlaylistTracks('Rock');
    answer(0, text);
    expect(await reply).toEqual({ ok, tracks });
  });

  it('fails when the phone app lacks the method or answers no JSON', async () => {
    const { API } = await load();
    // `bridgeCall` throws inside the promise, so the caller gets a rejection that names the
    // method, not an exception at the call.
    await expect(API.next()).rejects.toThrow('next');
    const reply = API.getAlbumArt('a');
    // The text can't be parsed; `ask` wraps the failure in `RequestFailed`, and the message must
    // still speak of JSON.
    answer(0, '');
    await expect(reply).rejects.toThrow('JSON');
  });
});

describe('on iOS', () => {
  const postMessage = vi.fn();
  beforeEach(() => Object.assign(window, { webkit: { messageHandlers: { kavoron: { postMessage } } } }));

  it('follows the phone app’s player', async () => {
    const { state } = await load();
    // Takes the position in milliseconds, a second number that isn't checked here, whether it
    // plays, whether it ended, and the track's name.
    const receive = Reflect.get(window, 'receiveNativePlayback');
    // "b" stands in the queue twice, at 1 and 2; the step from 0 is expected to land on 1.
    Object.assign(state, { currentQueue: ['a', 'b', 'b'], currentIndex: 0, currentTrackName: 'a' });
    const seen = () => [state.currentTrackName, state.currentIndex, state.iosPositionMs, state.iosPlaying];

    receive(1000, 2000, true, false, 'b');
    expect(seen()).toEqual(['b', 1, 1000, true]);
    // A name outside the queue replaces the track's name but leaves the index where it was.
    receive(1500, 2000, true, false, 'not in the queue');
    expect(seen()).toEqual(['not in the queue', 1, 1500, true]);
    // A missing position counts as 0, and an empty name keeps the last track.
    receive(undefined, undefined, false, true, '');
    expect([...seen(), state.iosEnded]).toEqual(['not in the queue', 1, 0, false, true]);
  });

  it('removes a track from the phone too, after the server', async () => {
    const { API, page } = await load();
    vi.spyOn(page, 'request').mockImplementation(async () => {
      // Checked while the server's request is running: the phone must not have been told to delete
      // yet.
      expect(postMessage).not.toHaveBeenCalled();
      return { ok: true };
    });
    await API.deleteTrack('AC/DC.mp3');
    // The name goes to the phone as it is, slash included, not encoded as for an address.
    expect(postMessage).toHaveBeenCalledWith({ type: 'deleteLocal', name: 'AC/DC.mp3' });
  });
});

describe('on the desktop and in the browser', () => {
  let server: PracticeServer;
  // Each test gets its own server, so accounts, deleted tracks and faults don't carry over. Its
  // address has to be on the window before `load` runs.
  beforeEach(async () => {
    server = await startPracticeServer({ accounts: ['lena', 'wild'] });
    Object.assign(window, { KavoronConfig: { serverAddress: server.address } });
  });
  afterEach(() => server.stop());

  it('signs in and out', async () => {
    const { API } = await load();
    // A wrong password is an ordinary reply with `ok: false`, not a rejection, and leaves nobody
    // signed in, as the next check shows.
    expect(await API.authLogin('lena@example.org', 'falsch')).toMatchObject({
      ok: false,
      error: expect.any(String),
    });
    expect(await API.authMe()).toEqual({ ok: false, error: 'Nicht angemeldet' });
    await API.authLogin('lena@example.org', 'musik');
    expect(await API.authMe()).toMatchObject({ ok: true, user: { name: 'Lena' } });

    // Read before signing out, which removes it from the storage; the server is asked about it
    // afterwards.
    const token = localStorage.getItem('kavoron_auth_token') ?? '';
    await API.authLogout();
    expect(localStorage.getItem('kavoron_auth_token')).toBeNull();
    // Polled, because signing out may be done on the page before the server has dropped the
    // session.
    await vi.waitFor(() => expect(server.world.signedIn(token)).toBeUndefined());
  });

  it('signs out without the server', async () => {
    const { API } = await load();
    await API.authLogin('lena@example.org', 'musik');
    // Even when the server gives no usable answer, the page must report success and forget the
    // token.
    server.fault('*', { html: true });
    expect(await API.authLogout()).toEqual({ ok: true });
    expect(localStorage.getItem('kavoron_auth_token')).toBeNull();
  });

  it('finds a route for every request', async () => {
    const { API } = await load();
    await API.authLogin('wild@example.org', 'musik');
    // Several requests below need a track that exists, so the first one of the library is taken.
    const [song = ''] = (await API.library()).files?.map(({ name }) => name) ?? [];
    const station = { station_uuid: 'x', name: 'x', url: 'x', favicon: '', country: '', tags: '' };
    // All requests start at once, so their order at the server isn't fixed. That doesn't matter,
    // since only the route counts: unknown tracks, playlists and sessions may well be refused.
    // Names such as "a & b/c" check that special characters don't break the address.
    const replies = {
      getSubservers: API.getSubservers(),
      authRegister: API.authRegister('Neu', 'neu@example.org', 'geheim'),
      authForgotPassword: API.authForgotPassword('neu@example.org'),
      startDownload: API.startDownload('fluss', 'mp3', '192', false),
      downloadState: API.downloadState(),
      cancelDownload: API.cancelDownload(),
      renameTrack: API.renameTrack('gibt es nicht', 'neu'),
      getPlaylists: API.getPlaylists(),
      getPlaylistTracks: API.getPlaylistTracks('a & b/c'),
      createPlaylist: API.createPlaylist('x'),
      deletePlaylist: API.deletePlaylist('y'),
      addToPlaylist: API.addToPlaylist('x', song),
      removeFromPlaylist: API.removeFromPlaylist('x', song),
      setPlaylistTracks: API.setPlaylistTracks('x', [song]),
      addTracksToPlaylistBulk: API.addTracksToPlaylistBulk('x', [song]),
      publishPlaylist: API.publishPlaylist('x', true),
      radioSearch: API.radioSearch('', 'Bayern'),
      radioTop: API.radioTop(),
      radioFavorites: API.radioFavorites(),
      radioFavoriteAdd: API.radioFavoriteAdd(station),
      radioFavoriteRemove: API.radioFavoriteRemove('x'),
      radioCommunity: API.radioCommunity(),
      radioCommunityTracks: API.radioCommunityTracks(1, 'Abends am Fluss'),
      radioAutoDownload: API.radioAutoDownload(song, 'mp3', '192'),
      radioIdentify: API.radioIdentify({ track_name: song }),
      recommendations: API.recommendations(),
      newReleases: API.newReleases(),
      playsRecent: API.playsRecent(),
      playsTop: API.playsTop(),
      playsWrapped: API.playsWrapped(),
      playsClear: API.playsClear(),
      reportPlay: API.reportPlay?.(song, 1.5),
      discoverSearch: API.discoverSearch('a&b'),
      discoverAlbums: API.discoverAlbums('a&b'),
      discoverAlbum: API.discoverAlbum(1),
      jamCreate: API.jamCreate(),
      jamJoin: API.jamJoin('x'),
      jamListActive: API.jamListActive(),
      jamState: API.jamState('x'),
      jamControl: API.jamControl('x', 'select', { index: 1 }),
      jamLeave: API.jamLeave('x'),
      jamQueueUpload: API.jamQueueUpload('x', song, new ArrayBuffer(2)),
    };
    const missing = [];
    for (const [name, reply] of Object.entries(replies)) {
      const { error } = (await reply) ?? {};
      // Has to match the server's message for an unknown address word for word, as every other
      // error counts as a route that was found.
      if (error === 'Diese Adresse gibt es nicht') missing.push(name);
    }
    // Comparing the names, not their number, makes a failure show which operations have no route.
    expect(missing).toEqual([]);
  });

  it('reaches tracks whatever their names hold', async () => {
    const { API } = await load();
    await API.authLogin('wild@example.org', 'musik');
    const names = (await API.library()).files?.map(({ name }) => name) ?? [];
    // Makes sure that the library holds the hard case, a slash in a name; without one the loop
    // would prove little.
    expect(names.some((name) => name.includes('/'))).toBe(true);
    for (const name of names) {
      const { art = '' } = await API.getAlbumArt(name);
      // The name is compared along with the status so that a failure tells which track it was. The
      // cover is fetched before the track is deleted in the next step.
      expect([name, (await fetch(art)).status]).toEqual([name, 200]);
      expect([name, (await API.deleteTrack(name)).ok]).toEqual([name, true]);
    }
  });

  it('tells a failed request from an empty list', async () => {
    const { API } = await load();
    await API.authLogin('lena@example.org', 'musik');
    server.fault('GET /api/library', { html: true });
    server.fault('GET /api/playlists', { html: true });
    // The same fault shows in two ways: the library rejects with status 502, while the playlists
    // resolve with `ok: false` and an empty list. Callers have to handle both.
    await expect(API.library()).rejects.toMatchObject({ name: 'RequestFailed', status: 502 });
    expect(await API.getPlaylists()).toMatchObject({ ok: false, playlists: [] });
    // With a readable error from the server the library resolves too, and passes the server's
    // message on.
    server.fault('GET /api/library', { status: 500, error: 'Platte voll' });
    expect(await API.library()).toMatchObject({ ok: false, error: 'Platte voll' });
  });
});
