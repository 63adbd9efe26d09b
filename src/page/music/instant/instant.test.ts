// @vitest-environment happy-dom
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Client } from '../../../../dev/server/client';
import { instantPlayCalls } from '../../../../dev/server/routes/music/instant-play-routes';
import { type PracticeServer, startPracticeServer } from '../../../../dev/server/server';
import { streamName } from '../../../shared/track-name';
import '../../modules';
import { page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startPlayerBars } from '../../player/bars/player-bars';
import { startSoundalike } from '../../player/karaoke/sound-alike';
import { startPlayback } from '../../player/playback/playback';
import { endSources, startSource } from '../../player/playback/sources';
import { startQueuePanel } from '../../player/queue/queue-panel';
import { startHost } from '../../server/api';
import { html, render } from '../../ui/markup/markup';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { holdTracks } from '../library/track-lists';
import { fillRadio, forgetRadio, radioNow } from './autoplay';
import { autoplaySettings } from './autoplay-settings';
import { startInstantPlay } from './instant';
import { isLiked, like } from './instant-likes';
import { listen, playSongs } from './instant-play';
import { playLink } from './pasted-links';
import { warm } from './prepare-streams';
import { smartSet, smartShuffle } from './smart-shuffle';

/** Plays nothing, and takes as long to begin as a test wants. */
const audio = { currentTime: 0, duration: Number.NaN, ended: false, startsAfter: 0 };
Object.defineProperties(state.audioEl, {
  currentTime: {
    get: () => audio.currentTime,
    set: (time: number) => Object.assign(audio, { currentTime: time }),
  },
  duration: { get: () => audio.duration },
  ended: { get: () => audio.ended },
  play: { value: () => new Promise<void>((resolve) => setTimeout(resolve, audio.startsAfter)) },
});

const files = (count: number) => Array.from({ length: count }, (_, index) => `Band - ${index}.mp3`);
const streams = (count: number, band = 'Band') =>
  Array.from({ length: count }, (_, index) => streamName(band, `${index}`, 'x'));

let server: PracticeServer;
let toast = '';
let open = 0;

/** What the server was asked since the last look. */
function asked(action: string): Readonly<Record<string, unknown>>[] {
  const calls = instantPlayCalls(server.world.accounts[0] ?? expect.fail());
  const found = calls.filter((call) => call.action === action).map(({ body }) => body);
  calls.splice(0, calls.length, ...calls.filter((call) => call.action !== action));
  return found;
}

/** Lets the page's clock go on; the server answers at once. */
async function pass(seconds: number): Promise<void> {
  for (let left = seconds * 1000; left > 0; left -= 250) {
    await vi.advanceTimersByTimeAsync(Math.min(left, 250));
    while (open > 0) await new Promise((resolve) => setImmediate(resolve));
  }
}

const leaveUnanswered: typeof page.request = (_, { timeLimit } = {}) =>
  new Promise((_, reject) => timeLimit && setTimeout(reject, timeLimit, new Error('No answer')));

function queue(names: readonly string[], index: number): void {
  Object.assign(state, { currentQueue: names, currentIndex: index, currentTrackName: names[index] });
}

beforeAll(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] });
  server = await startPracticeServer({ accounts: ['lena'] });
  const client = Client.as(server, 'lena');
  render(
    document.body,
    html`<input id="sidebarQuery" /><div id="nowplaying"></div><div id="dtbPlayer"></div><div id="pageModalBackdrop"></div><aside id="queuePanel"></aside>`,
  );
  startHost();
  startPlayback();
  startQueuePanel();
  startPlayerBars();
  startInstantPlay();
  provide(page, {
    async request(path, options) {
      open++;
      try {
        return await (options?.json ? client.post(path, options.json) : client.get(path));
      } finally {
        open--;
      }
    },
    renderNowPlaying: async () => {},
    showToast(text) {
      toast = text;
    },
  });
});
afterAll(async () => {
  vi.useRealTimers();
  await server.stop();
});

beforeEach(() => {
  Object.assign(audio, { currentTime: 0, duration: Number.NaN, ended: false, startsAfter: 0 });
  state.repeatMode = 'off';
  endSources();
  autoplaySettings.autoplay = true;
  toast = '';
});
afterEach(async () => {
  queue([], -1);
  forgetRadio();
  await pass(3);
  for (const action of ['radio', 'prepare', 'feedback', 'warm', 'smartshuffle']) asked(action);
});

describe('autoplay', () => {
  it('asks for ten songs once fewer than five are left, and once for each track', async () => {
    queue(files(6), 0);
    await pass(5);
    expect(asked('radio')).toEqual([]);

    queue(files(6), 1);
    await pass(10);
    expect(asked('radio')).toEqual([{ seed: 'Band - 1.mp3', n: 10, mix: 0.5, exclude: files(6) }]);
    expect(state.currentQueue).toHaveLength(16);
    queue(files(6), 1);
    await pass(20);
    expect(asked('radio')).toEqual([]);
  });

  it('asks again, for the song that plays by then, some seconds after a request that failed', async () => {
    const { request } = page;
    provide(page, { request: leaveUnanswered });
    queue(files(2), 0);
    await pass(5);
    queue(files(2), 1);
    await pass(30);
    provide(page, { request });
    await pass(4);
    expect(asked('radio')).toEqual([]);
    await pass(6);
    expect(asked('radio')).toMatchObject([{ seed: 'Band - 1.mp3' }]);
    expect(state.currentQueue).toHaveLength(12);
  });

  it('has nothing begin long after the music has ended, and goes on once the user plays again', async () => {
    const { request } = page;
    provide(page, { request: leaveUnanswered });
    queue(files(2), 1);
    audio.ended = true;
    state.audioEl.dispatchEvent(new Event('ended'));
    await pass(70);
    provide(page, { request });
    await pass(30);
    expect([asked('radio'), state.currentQueue]).toEqual([[], files(2)]);
    audio.ended = false;
    await pass(4);
    expect(state.currentQueue).toHaveLength(12);
  });

  it('follows a song that another device plays, however long the last one here is over', async () => {
    audio.ended = true;
    state.audioEl.dispatchEvent(new Event('ended'));
    await pass(70);
    vi.stubGlobal('KavoronConnect', { state: { controlling: {} } });
    queue(files(1), 0);
    await fillRadio('Band - 0.mp3', 8);
    vi.unstubAllGlobals();
    expect(state.currentQueue).toHaveLength(9);
  });

  it.each([
    ['it is off', () => Object.assign(autoplaySettings, { autoplay: false })],
    ['the queue repeats', () => Object.assign(state, { repeatMode: 'all' })],
    ['something else plays', () => startSource({ kind: 'jam', end() {}, served: {} })],
  ])('stands aside while %s', async (_, arrange) => {
    arrange();
    queue(files(2), 1);
    await pass(10);
    expect(asked('radio')).toEqual([]);
  });

  it('leaves the queue to the sound-alike radio', async () => {
    const [seed = ''] = server.world.accounts[0]?.music.library.keys() ?? [];
    void startSoundalike(seed);
    await pass(8);
    state.currentIndex = state.currentQueue.length - 1;
    state.currentTrackName = state.currentQueue.at(-1) ?? null;
    await pass(4);
    expect([state.currentQueue[0], asked('radio')]).toEqual([seed, []]);
  });

  it('asks once for a found song, however long that takes to sound', async () => {
    audio.startsAfter = 7000;
    void listen('Band', 'Ein anderes');
    void listen('Band', 'Lied');
    void listen('Band', 'Lied');
    await pass(12);
    expect(asked('radio')).toMatchObject([{ seed: 'Band - Lied.ytstream~', n: 8 }]);
    expect([state.currentQueue.length, state.currentIndex]).toEqual([9, 0]);
  });

  it('is done with a link before its song sounds', async () => {
    audio.startsAfter = 7000;
    const info = playLink('https://open.spotify.com/track/salz-auf-den-scheiben');
    await pass(1);
    expect(await Promise.race([info, null])).toMatchObject({ ok: true });
    await pass(7);
  });

  it.each([
    [1, 0, {}, [10]],
    [1, 0, { radioN: 6 }, [6]],
    [9, 99, {}, [10]],
    [9, 2, { radio: true }, []],
    [9, 8, { radio: false }, []],
  ])('follows a list of %i songs that was started at %i', async (count, start, options, expected) => {
    void playSongs(
      files(count).map((name) => ({ name })),
      start,
      options,
    );
    await pass(0.5);
    expect(asked('radio').map(({ n }) => n)).toEqual(expected);
  });

  it('puts similar songs in place of what follows, but never behind other music', async () => {
    queue(files(9), 2);
    void fillRadio('Band - 2.mp3', 1);
    await radioNow();
    expect(state.currentQueue.slice(0, 3)).toEqual(files(3));
    expect([state.currentQueue.length, toast]).toEqual([18, 'Radio: 15 ähnliche Songs']);

    const late = fillRadio('Band - 2.mp3', 5, true);
    const list = streams(8, 'Neu');
    void playSongs(list.map((name) => ({ name })));
    await late;
    expect(state.currentQueue).toEqual(list);
  });

  it("puts nothing behind a friend's song", async () => {
    queue(files(1), 0);
    startSource({ kind: 'along', end() {}, served: {} });
    const late = fillRadio('Band - 0.mp3', 5);
    queue(['Freund - Lied.mp3'], 0);
    await late;
    expect(state.currentQueue).toEqual(['Freund - Lied.mp3']);
  });
});

it('has the next five prepared once for each change, and only when a stream is among them', async () => {
  autoplaySettings.autoplay = false;
  queue(files(9), 0);
  await pass(6);
  expect(asked('prepare')).toEqual([]);
  const mixed = [...files(4), ...streams(9)];
  queue(mixed, 1);
  await pass(9);
  expect(asked('prepare')).toEqual([{ names: mixed.slice(2, 7) }]);
});

it('warms each stream once in half an hour, 24 at a time', async () => {
  const names = [...streams(30, 'Warm'), ...files(3)];
  const sizes = () => asked('warm').map((body) => (body['names'] as string[]).length);
  warm(names);
  warm(names);
  await pass(0.25);
  expect(sizes()).toEqual([24]);
  await pass(1);
  expect(sizes()).toEqual([6]);
  vi.setSystemTime(Date.now() + 29 * 60_000);
  warm(names);
  await pass(1);
  expect(sizes()).toEqual([]);
  vi.setSystemTime(Date.now() + 60_000);
  warm(names.slice(0, 2));
  await pass(1);
  expect(sizes()).toEqual([2]);
});

it.each([
  [200, 29, 'skip'],
  [200, 30, undefined],
  [200, 171, 'full'],
  [100, 24, 'skip'],
  [100, 25, undefined],
  [60, 5, undefined],
])('of a song of %i s that was left at %i s, tells "%s"', async (duration, currentTime, action) => {
  autoplaySettings.autoplay = false;
  queue(files(9), 0);
  await pass(1);
  Object.assign(audio, { duration, currentTime });
  await pass(1);
  Object.assign(audio, { duration: Number.NaN, currentTime: 0 });
  queue(files(9), 1);
  await pass(3);
  expect(asked('feedback')).toEqual(action ? [{ name: 'Band - 0.mp3', action }] : []);
});

it('shuffles smartly once for two presses, and marks what was recommended', async () => {
  const names = files(8);
  void smartShuffle({ names });
  void smartShuffle({ names });
  await pass(1);
  expect(asked('smartshuffle')).toEqual([{ source: 'likes', name: '', names }]);
  const recommended = state.currentQueue.filter((name) => smartSet.has(name));
  expect([state.currentQueue.length, recommended.length]).toEqual([10, 2]);
  expect(toast).toBe('✨ Smart Shuffle: 2 passende Empfehlungen eingestreut');
  expect(asked('radio')).toEqual([]);
});

it('mixes and fills again after requests that nobody has answered', async () => {
  const { request } = page;
  const begin = () => Promise.all([smartShuffle({ names: files(8) }), fillRadio('Band - 0.mp3')]);
  provide(page, { request: leaveUnanswered });
  void begin();
  await pass(60);
  provide(page, { request });
  void begin();
  await pass(1);
  expect([asked('smartshuffle').length, asked('radio').length]).toEqual([1, 1]);
});

it('takes a liked file and a stream for the same song, and unlikes both', async () => {
  const [file, stream, found] = [
    'Band - Lied.mp3',
    streamName('Band', 'Lied', 'a'),
    streamName('Band', 'Lied'),
  ];
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  holdTracks(FAVORITES_PLAYLIST_NAME, ['Andere - Lied.mp3', file, stream]);
  expect(isLiked(found)).toBe(true);
  await like(found, true);
  expect(state.favoritesCache).toHaveLength(3);
  await like(found);
  expect([state.favoritesCache, isLiked(file)]).toEqual([['Andere - Lied.mp3'], false]);
  await like(found);
  expect(state.favoritesCache).toContain(found);
});
