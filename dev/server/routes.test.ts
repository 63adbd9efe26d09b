/*
 * Checks the practice server from outside, over HTTP, through clients that act as its sample
 * accounts. One server runs for all tests, and what a test changes stays, so later tests build on
 * the accounts as earlier ones left them, and their order matters. A few tests also reach into the
 * server's world, to start OBS or look up an account, which works because it runs in this process.
 * For the same reason the tests that depend on time can replace the clock for both sides at once.
 */
import { readFile } from 'node:fs/promises';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Client } from './client';
import { startObs, stopObs } from './live/obs';
import { clipFile } from './music/files';
import { connections } from './outside/sign-in';
import { type PracticeServer, startPracticeServer } from './server';

/**
 * Shared by the whole file. Tests that need an untouched account make a client for another one.
 */
let server: PracticeServer;
let lena: Client;
let jonas: Client;

beforeAll(async () => {
  server = await startPracticeServer();
  lena = Client.as(server, 'lena');
  jonas = Client.as(server, 'jonas');
});

afterAll(() => server.stop());

/**
 * Used with toEqual, so a refusal must hold these two fields and nothing more.
 */
const refused = { ok: false, error: expect.any(String) };
/**
 * Playlist names hold spaces and umlauts, so they are encoded before they go into the query.
 */
const tracksOf = async (client: Client, playlist: string): Promise<string[]> =>
  (await client.get(`/api/playlists/tracks?name=${encodeURIComponent(playlist)}`)).tracks;

describe('the library', () => {
  it('plays and pictures every track with a hostile name', async () => {
    const wild = Client.as(server, 'wild');
    const { files } = await wild.get('/api/library');
    // Without this an empty library would pass, since the loop below would have nothing to check.
    expect(files.length).toBeGreaterThan(10);
    for (const { name } of files) {
      for (const kind of ['file', 'art']) {
        // Encoding keeps slashes, question marks and per cent signs inside the name instead of
        // letting them change the path.
        const reply = await wild.request(`/api/library/${kind}/${encodeURIComponent(name)}?s=32`);
        expect(reply.status, `${kind} of ${name}`).toBe(200);
        expect((await reply.arrayBuffer()).byteLength).toBeGreaterThan(0);
      }
    }
  });

  it('belongs to its account alone', async () => {
    const { files } = await Client.as(server, 'viel').get('/api/library');
    expect(files).toHaveLength(10_000);
    // A set drops duplicates, so the same size proves that no two tracks share a name.
    expect(new Set(files.map(({ name }: { name: string }) => name)).size).toBe(10_000);
    // Lena asks for a file that exists, but in the library of another account, and gets the same
    // 404 as for a missing one.
    expect((await lena.request(`/api/library/file/${encodeURIComponent(files[0].name)}`)).status).toBe(404);
  });

  it('renames a track in its playlists too, and never onto another one', async () => {
    // The first track must also open the playlist Küchenradio, because the last check reads the
    // new name at that place.
    const [first, second] = (await jonas.get('/api/library')).files;
    const rename = (new_name: string) =>
      jonas.post('/api/library/rename', { old_name: first.name, new_name });
    // The refused attempts come first: they must leave the old name in force, or the third rename
    // would find no such track.
    expect(await rename(second.name)).toEqual(refused);
    expect(await rename('  ')).toEqual(refused);
    expect(await rename('Neu - Benannt')).toEqual({ ok: true });
    // The new name was sent without an extension, yet the track has one afterwards.
    expect((await tracksOf(jonas, 'Küchenradio'))[0]).toMatch(/^Neu - Benannt\.\w+$/);
  });

  it('receives what was downloaded', async () => {
    const empty = Client.as(server, 'leer');
    expect(await empty.post('/api/download', { query: 'gibt es nicht', format: 'mp3' })).toEqual(refused);
    expect(await empty.post('/api/download', { query: 'salz scheiben', format: 'mp3' })).toEqual({
      ok: true,
    });
    // The request is answered before the download is done, so the state still shows it running
    // with no files.
    expect(await empty.get('/api/download/state')).toMatchObject({ running: true, completed_files: [] });
    // Asks again until the state is done, for three seconds at most. This runs on the real clock.
    await vi.waitFor(async () => expect((await empty.get('/api/download/state')).status).toBe('done'), 3000);
    const { completed_files } = await empty.get('/api/download/state');
    // An array in toMatchObject must have the same length, so the library holds this one file and
    // nothing else.
    expect((await empty.get('/api/library')).files).toMatchObject([{ name: completed_files[0] }]);
  });
});

it('makes the likes with the first like and keeps each track once, in order', async () => {
  const viel = Client.as(server, 'viel');
  const names = (await viel.get('/api/library')).files.slice(0, 3).map(({ name }: { name: string }) => name);
  // Asking for the likes before there are any gives an empty list, not an error.
  expect(await tracksOf(viel, 'Favoriten')).toEqual([]);
  expect(
    await viel.post('/api/playlists/add_track', { name: 'Favoriten', track: 'Gibt - Es nicht.mp3' }),
  ).toEqual(refused);
  // The second name goes in first and comes again in the bulk request. It keeps its place and
  // isn't doubled, which gives the order 1, 0, 2 below.
  await viel.post('/api/playlists/add_track', { name: 'Favoriten', track: names[1] });
  await viel.post('/api/playlists/add_tracks_bulk', { name: 'Favoriten', tracks: names });
  expect(await tracksOf(viel, 'Favoriten')).toEqual([names[1], names[0], names[2]]);
});

it('lets others hear a published playlist, and nothing else of its owner', async () => {
  const [published] = await tracksOf(lena, 'Abends am Fluss');
  // A track of the same owner from another playlist. The filter keeps it from being the published
  // one by chance.
  const [hidden] = (await tracksOf(lena, 'Laufen')).filter((name) => name !== published);
  const listen = async (track = '') =>
    (await jonas.request(`/api/radio/community/art/1/${encodeURIComponent(track)}?s=32`)).status;
  expect([await listen(published), await listen(hidden)]).toEqual([200, 404]);
  // The same address that just gave 200 must give 404 afterwards, so the right to hear ends with
  // the publishing.
  await lena.post('/api/playlists/publish', { name: 'Abends am Fluss', public: false });
  expect(await listen(published)).toBe(404);
});

it('counts a play only when the track ran to its end', async () => {
  // With a length of 100,000 ms the positions read as per cent: 40 isn't enough, 99 is. The track
  // need not be in the library.
  const report = (position_ms: number) =>
    jonas.post('/api/plays/report', { track_name: 'A - B.mp3', position_ms, duration_ms: 100_000 });
  await report(40_000);
  // Needs Jonas to have no counted play yet, so a test that reports one for him can't run before
  // this.
  expect(await jonas.get('/api/plays/wrapped')).toMatchObject({ has_data: false });
  await report(99_000);
  expect(await jonas.get('/api/plays/wrapped')).toMatchObject({
    total_plays: 1,
    top_artists: [{ artist: 'A', plays: 1 }],
  });
});

it('runs a jam that guests fill, the host steers, and that ends with the host', async () => {
  const { code } = await lena.post('/api/jam/create');
  const state = () => jonas.get(`/api/jam/state?code=${code}`);
  // Knowing the code isn't enough; the state opens up once Jonas has joined.
  expect(await state()).toEqual(refused);
  expect(await jonas.post('/api/jam/join', { code })).toEqual({ ok: true, host_name: 'Lena' });
  // The bodies are plain text instead of sound, so the stream's text tells at the end which upload
  // was played.
  for (const body of ['one', 'two']) {
    await jonas.request(`/api/jam/queue/upload?code=${code}&name=${body}.mp3`, { method: 'POST', body });
  }
  // Jonas is a guest, so his command must not move the queue: the index is still 0 below.
  await jonas.post('/api/jam/control', { code, action: 'next' });
  expect(await state()).toMatchObject({
    current_index: 0,
    playing: true,
    is_host: false,
    participant_count: 2,
  });
  // The same command from the host does move it, to the upload with the text "two".
  await lena.post('/api/jam/control', { code, action: 'next' });
  const { queue, current_index } = await state();
  const stream = await jonas.request(`/api/jam/stream?code=${code}&track_id=${queue[current_index].id}`);
  expect(await stream.text()).toBe('two');
  await lena.post('/api/jam/leave', { code });
  expect(await state()).toEqual(refused);
});

it.each([
  ['/api/spotify/connect', 'spotify'],
  ['/api/stream/kick/connect', 'kick'],
  ['/api/stream/twitch/connect', 'twitch'],
  ['/api/alexa/amazon/link', 'amazon'],
] as const)('%s leads to a page that connects whoever agrees there', async (path, service) => {
  const account = server.world.account('lena');
  // Looks into the server's own state, since the page's answer is 200 whether or not somebody
  // agreed.
  const connected = () => account && connections(account).has(service);
  // First the form is sent without agreement, then with it.
  for (const [button, result] of [
    ['', false],
    ['&agree=true', true],
  ] as const) {
    // Each round fetches a new address, because an address is used up by its first answer. Opening
    // the page doesn't use it up.
    const { url } = await lena.post(path);
    expect(await (await fetch(url)).text()).toContain('Zustimmen');
    // The form sends back the address's own query parameters, plus the agreement in the second
    // round.
    const answer = { method: 'POST', body: new URLSearchParams(new URL(url).search + button) };
    expect((await fetch(url, answer)).status).toBe(200);
    expect(connected()).toBe(result);
    // Sending the same answer again must fail, even after a refusal.
    expect((await fetch(url, answer)).status).toBe(404);
  }
});

describe('by the clock', () => {
  // Replaces Date alone, so network requests and timers go on as usual. The replaced clock stands
  // still between steps, which lets the tests compare exact times.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));
  afterEach(() => void vi.useRealTimers());
  // Counts from the replaced time, so calls add up within a test.
  const afterMinutes = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000);

  it('a jam goes from song to song, and stands still while it is paused', async () => {
    const { code } = await lena.post('/api/jam/create');
    // Songs of 60 and 90 seconds make a round of 150. The clock stands still during the uploads,
    // so they take no time from the jam.
    for (const seconds of [60, 90]) {
      const body = new Uint8Array(await readFile(await clipFile({ seconds })));
      await lena.request(`/api/jam/queue/upload?code=${code}&name=${seconds}.flac`, { method: 'POST', body });
    }
    const place = async () => {
      const { current_index, position_ms } = await lena.get(`/api/jam/state?code=${code}`);
      return [current_index, Math.round(position_ms / 1000)];
    };
    afterMinutes(0.5);
    expect(await place()).toEqual([0, 30]);
    // A round lasts two and a half minutes.
    afterMinutes(3.5);
    // Four minutes have passed, or 240 seconds. Less one round that leaves 90, which is 30 seconds
    // into the second song.
    expect(await place()).toEqual([1, 30]);
    await lena.post('/api/jam/control', { code, action: 'pause' });
    afterMinutes(10);
    expect(await place()).toEqual([1, 30]);
    await lena.post('/api/jam/control', { code, action: 'play' });
    afterMinutes(1);
    // The ten paused minutes don't count. From second 30 another 60 reach the end of the 90-second
    // song, and the round starts over.
    expect(await place()).toEqual([0, 0]);
  });

  it('a party goes on with another song when one has ended', async () => {
    const song = async () => (await lena.get('/api/gp/2/party')).party.track.id;
    const first = await song();
    afterMinutes(5);
    expect(await song()).not.toBe(first);
  });

  it('OBS sends a live stream whose film goes round without a seam', async () => {
    const account = server.world.account('lena');
    if (!account) throw new Error('Lena is missing');
    const file = async (name: string) => {
      const reply = await fetch(`${server.address}/api/onair/hls/${account.id}/${name}`);
      // A file that isn't there becomes undefined, so one helper serves for both existence and
      // content.
      return reply.ok ? Buffer.from(await reply.arrayBuffer()) : undefined;
    };
    expect(await file('live.m3u8')).toBeUndefined();
    startObs(account, { segment: 10 });
    afterMinutes(1);
    expect(await lena.get('/api/onair/obs')).toMatchObject({ live: { ready: true, segment: 10 } });
    // Keeps the segment names and the date lines, newest first, so that the date of the last
    // segment comes right after its name.
    const [last, ...others] = String(await file('live.m3u8'))
      .split('\n')
      .filter((line) => /^\d+\.m4s|DATE/.test(line))
      .toReversed();
    // A minute of two-second segments gives the numbers 0 to 29. The last one began two seconds
    // ago, and number 30 must not be offered yet.
    expect(last).toBe('29.m4s');
    expect(others[0]).toContain(new Date(Date.now() - 2000).toISOString());
    expect(await file('30.m4s')).toBeUndefined();
    const startOf = async (number: number) => {
      const bytes = await file(`${number}.m4s`);
      // The tfdt box holds the segment's start time. Its four-letter name is followed by four
      // bytes of version and flags, so the 64-bit number begins 8 bytes after the name's start.
      return Number(bytes?.readBigUInt64BE(bytes.indexOf('tfdt') + 8));
    };
    const starts = await Promise.all([26, 27, 28, 29].map(startOf));
    // Even steps of 25,600 show that the time runs on from segment to segment. Starts are compared
    // with the first of the four, so the absolute value doesn't matter.
    expect(starts.map((start) => start - (starts[0] ?? 0))).toEqual([0, 25_600, 51_200, 76_800]);
    stopObs(account);
    expect(await file('live.m3u8')).toBeUndefined();
  });

  it('analyses a sample song within seconds, and learns from ratings', async () => {
    const track = 'Umspannwerk Sieben - Drehstromballett.flac';
    // The second name belongs to no track; it must show up neither as pending nor among the
    // results.
    const ask = () => lena.post('/api/mix/info', { names: [track, 'Niemand - Nirgends.mp3'] });
    expect(await ask()).toMatchObject({ items: {}, pending: [track] });
    afterMinutes(1);
    const { items, pending } = await ask();
    expect(pending).toEqual([]);
    expect(items).toEqual({
      [track]: expect.objectContaining({ v: 6, src: 'server', bpm: 133, key: '11A' }),
    });
    const rate = () =>
      lena.post('/api/mix/feedback', { bucket: 'edm>pop|s', tech: 'echo', rating: -1, kind: 'thumb' });
    // The answer counts the ratings given so far. After the third one the technique appears in the
    // list to avoid for its bucket.
    for (const n of [1, 2, 3]) expect(await rate()).toMatchObject({ n });
    expect((await ask()).learn).toEqual({ n: 3, b: { 'edm>pop|s': { avoid: ['echo'] } } });
  });

  it('friends live their own day until somebody signs in as them', async () => {
    // A fixed date puts the friends at a known point of their day. The pauses checked below depend
    // on it.
    vi.setSystemTime(Date.UTC(2030, 0, 1));
    const friend = async (name: string) =>
      (await lena.get('/api/friends')).friends.find((entry: { name: string }) => entry.name === name);
    const { id, track } = await friend('Mira');
    expect(track).toEqual(expect.any(String));
    const status = () => lena.get(`/api/listen/status/${id}`);
    const before = await status();
    const sound = await lena.request(`/api/listen/stream/${id}/${encodeURIComponent(before.track_name)}`);
    expect(sound.status).toBe(200);
    // The sound isn't read to its end, so the body is cancelled to let the connection go.
    await sound.body?.cancel();

    afterMinutes(12);
    const paused = await status();
    expect(paused).toMatchObject({ active: true, playing: false });
    afterMinutes(2);
    // Still the same pause after 14 minutes, with an unchanged position.
    expect(await status()).toEqual(paused);
    afterMinutes(1);
    // At 15 minutes the track resumes exactly where it stopped, so nothing but the playing flag
    // differs.
    expect(await status()).toEqual({ ...paused, playing: true });

    expect(await friend('Emil')).toMatchObject({ online: false, last_seen: Date.now() / 1000 });
    const mira = Client.as(server, 'mira');
    await mira.post('/api/listen/report', { playing: true, private: true });
    // A private report shows that Mira is playing but hides what. The next report leaves the flag
    // out, which makes her track visible again, without its file extension.
    expect(await friend('Mira')).toMatchObject({ playing: true, private: true, track: null });
    await mira.post('/api/listen/report', { track_name: 'A - B.mp3', playing: true, position_ms: 5000 });
    expect(await friend('Mira')).toMatchObject({ playing: true, private: false, track: 'A - B' });
  });
});

it('makes friends of two who both asked, and parts them again', async () => {
  const nora = Client.as(server, 'nora');
  const emil = Client.as(server, 'emil');
  const names = async (client: Client) => {
    const { friends, incoming, outgoing } = await client.get('/api/friends');
    return [friends, incoming, outgoing].map((list) => list.map(({ name }: { name: string }) => name));
  };
  const { code } = await nora.get('/api/friends');
  // The code is sent in lower case, so finding somebody by it must not depend on case.
  expect(await emil.post('/api/friends/request', { query: code.toLowerCase() })).toMatchObject({
    sent: true,
  });
  expect([await names(emil), (await names(nora))[1]]).toEqual([[['Lena'], [], ['Nora']], ['Emil']]);
  // Emil's request is already waiting, so asking him back accepts it instead of leaving a second
  // one open. This time he is found by his mail address.
  expect(await nora.post('/api/friends/request', { query: 'emil@example.org' })).toMatchObject({
    accepted: true,
    name: 'Emil',
  });
  expect(await names(emil)).toEqual([['Lena', 'Nora'], [], []]);
  const { friends } = await nora.get('/api/friends');
  await nora.post('/api/friends/remove', { id: friends[0].id });
  // Nora removed the friendship, and it must be gone on Emil's side too, while his friendship with
  // Lena stays.
  expect(await names(emil)).toEqual([['Lena'], [], []]);
});

it('credits a quest as soon as enough was heard', async () => {
  const empty = Client.as(server, 'leer');
  const standing = async () => {
    const { me, daily, recent } = await empty.get('/api/quests');
    return {
      xp: me.xp,
      done: daily.quests.map(({ claimed }: { claimed: boolean }) => claimed),
      recent: recent.length,
    };
  };
  // Needs an account without any reported plays; the earlier download must not have earned
  // anything.
  expect(await standing()).toEqual({ xp: 0, done: [false, false, false], recent: 0 });
  for (const artist of ['A', 'B', 'C']) {
    const track_name = `${artist} - Lied.mp3`;
    await empty.post('/api/plays/report', { track_name, position_ms: 200_000, duration_ms: 200_000 });
  }
  // Three full plays by three artists finish the third quest. It is credited without a request to
  // claim it, and its 30 points arrive once.
  expect(await standing()).toEqual({ xp: 30, done: [false, false, true], recent: 1 });
  expect(await empty.post('/api/quests/frame', { frame: 'legend' })).toEqual(refused);
});

it.each(['lena', 'jonas', 'mira'])('tells the same of %s wherever it shows', async (name) => {
  const client = Client.as(server, name);
  // Taken as the reference: the profile and the friends list must repeat these values, whatever
  // earlier tests did to the account.
  const { me: standing } = await client.get('/api/quests');
  const { me } = await client.get('/api/friends');
  const profile = await client.get(`/api/profile/${server.world.account(name)?.id}`);
  const { level, streak, frame, frames } = standing;
  const { rank, showcase: badges, plays, created_at } = profile;
  expect(profile.quest).toEqual({ level, streak, frame });
  // The frame an account wears has to be one that it has unlocked.
  expect(frames).toContainEqual(expect.objectContaining({ id: frame, unlocked: true }));
  expect(me).toMatchObject({ created_at, stats: { plays } });
  expect(me.flair).toEqual({ rank: rank.level, rank_name: rank.name, badges, frame });
});
