// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import { isRunning, sourceEnded, startSource } from '../../player/playback/sources';
import '../../player/playback/player-state';
import { togglePlay } from '../../player/playback/transport';
import { followUser, listenAlongPollOnce, startFollowing, stopListenAlong } from './following';

/** Plays nothing, but behaves as the media element of a browser does. */
const audio = { paused: true, ended: false, readyState: 4, currentTime: 0, duration: 200, src: '' };
for (const key of Object.keys(audio)) {
  Object.defineProperty(state.audioEl, key, {
    get: () => Reflect.get(audio, key),
    set(value: unknown) {
      Reflect.set(audio, key, value);
      if (key === 'src') Object.assign(audio, { currentTime: 0, paused: true });
    },
  });
}
Object.assign(state.audioEl, {
  async play() {
    audio.paused = false;
  },
  pause() {
    audio.paused = true;
  },
  load() {},
});

const OWN = ['Eigener - Song.mp3', 'Eigener - Zweiter.mp3'];
const HEARD = 'Band - Song.mp3';

/** What the server says of the friend, and the questions that it hasn't answered yet. */
let status: object;
let waiting: ((answer: object) => void)[] | undefined;
const asked: string[] = [];
const showToast = vi.fn();

startFollowing();

beforeEach(() => {
  status = { ok: true, active: true, track_name: HEARD, playing: true, position_ms: 60_000 };
  waiting = undefined;
  asked.length = 0;
  showToast.mockClear();
  provide(API, { pause: async () => ({ ok: true }) });
  provide(page, {
    async renderNowPlaying() {},
    renderQueuePanel() {},
    showToast,
    request: answerWith((path) => {
      asked.push(path);
      return waiting ? new Promise<object>((resolve) => waiting?.push(resolve)) : status;
    }),
  });
  Object.assign(state, { currentQueue: OWN, currentIndex: 1, baseQueue: OWN, currentTrackName: OWN[1] });
});
afterEach(stopListenAlong);

async function follow(): Promise<void> {
  followUser(7, 'Mira');
  await vi.waitFor(() => expect(state.currentTrackName).toBe(HEARD));
}

const silence = () => [audio.paused, state.currentTrackName, state.currentQueue, isRunning('along')];

it('hears the friend in place of the own queue, which comes back in the end', async () => {
  await follow();
  expect([audio.paused, audio.currentTime, state.currentQueue]).toEqual([false, 60, [HEARD]]);
  expect(audio.src).toContain('/api/listen/stream/7/Band%20-%20Song.mp3?token=');
  stopListenAlong();
  expect([...silence(), state.currentIndex]).toEqual([true, null, OWN, false, 1]);
});

it('leaves the own song where it was, for the next press on play, whomever the user has heard between', async () => {
  const { audioEl } = state;
  provide(API, {
    playerState: async () => ({
      ok: true,
      current: state.currentTrackName ?? '',
      playing: !audio.paused,
      position_ms: 0,
      duration_ms: 0,
      finished: false,
      art: '',
    }),
    async setQueue(names, index) {
      state.currentTrackName = names[index] ?? null;
      audioEl.src = `own/${names[index]}`;
      await audioEl.play();
      return { ok: true };
    },
  });
  audio.currentTime = 42;
  await follow();
  followUser(8, 'Jonas');
  await vi.waitFor(() => expect(state.currentTrackName).toBe(HEARD));
  stopListenAlong();
  await togglePlay();
  expect([audio.src, audio.currentTime]).toEqual([`own/${OWN[1]}`, 42]);

  // After a stop it begins anew.
  Object.assign(state, { currentTrackName: null });
  audio.paused = true;
  await togglePlay();
  expect([audio.src, audio.currentTime]).toEqual([`own/${OWN[1]}`, 0]);

  // So does one that was over.
  Object.assign(audio, { currentTime: audio.duration, ended: true, paused: true });
  followUser(7, 'Mira');
  audio.ended = false;
  await vi.waitFor(() => expect(state.currentTrackName).toBe(HEARD));
  stopListenAlong();
  await togglePlay();
  expect([audio.src, audio.currentTime]).toEqual([`own/${OWN[1]}`, 0]);
});

it.each([
  ['2.4 s away', { position_ms: 63_400 }, [61, false]],
  ['2.6 s away', { position_ms: 63_600 }, [63.6, false]],
  ['pausing', { position_ms: 70_000, playing: false }, [61, true]],
  ['through with the song', { position_ms: 203_000 }, [61, false]],
  ['unknown to a busy server', { ok: false, httpStatus: 503 }, [61, false]],
  ['unknown to a server that has failed', { ok: false, httpStatus: 500 }, [61, false]],
])('keeps in step with a friend who is %s', async (_, change, expected) => {
  await follow();
  audio.currentTime = 61;
  status = { ...status, ...change };
  await listenAlongPollOnce();
  expect([audio.currentTime, audio.paused]).toEqual(expected);
});

it('falls silent when the friend can no longer be heard, and says so', async () => {
  await follow();
  status = { ok: true, active: false };
  await listenAlongPollOnce();
  expect(silence()).toEqual([true, null, OWN, false]);
  expect(showToast.mock.calls).toEqual([[expect.stringContaining('Mira')]]);
});

it('drops answers that come late: after a newer one, after the end, after another friend', async () => {
  await follow();
  waiting = [];
  const polls = [listenAlongPollOnce(), listenAlongPollOnce()];
  const [older, newer] = waiting;
  newer?.({ ...status, playing: false });
  await polls[1];
  older?.(status);
  await polls[0];
  expect(audio.paused).toBe(true);

  const late = listenAlongPollOnce();
  stopListenAlong();
  followUser(8, 'Jonas');
  waiting[2]?.(status);
  await late;
  expect([asked.at(-1), state.currentTrackName, audio.paused]).toEqual(['/api/listen/status/8', null, true]);
  stopListenAlong();
  waiting[3]?.(status);
  await Promise.resolve();
  expect(silence()).toEqual([true, null, OWN, false]);
});

it.each(['upload', 'shared'] as const)('rests while an %s song plays above it', async (kind) => {
  await follow();
  const other = { kind, end() {} };
  startSource(other);
  audio.paused = true;
  await listenAlongPollOnce();
  expect(audio.paused).toBe(true);
  sourceEnded(other);
  await listenAlongPollOnce();
  expect(audio.paused).toBe(false);
});
