// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import type { TrackName } from '../../../shared/records';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { startHost } from '../../server/api';
import { html, render } from '../../ui/markup/markup';
import { startPlayerBars } from '../bars/player-bars';
import { startNowPlaying } from '../now-playing/now-playing';
import { buildQueue, cycleRepeatMode, playList, replaceInQueue, toggleShuffle } from '../queue/queue';
import { startQueuePanel } from '../queue/queue-panel';
import { startPlayback } from './playback';
import { stopPlayback, togglePlay } from './transport';

const [A, B, C, D] = ['Band - A.mp3', 'Band - B.mp3', 'Band - C.mp3', 'D.mp3'] as const;
const LIST: TrackName[] = [A, B, C];

/** Plays nothing, but behaves as the media element of a browser does. */
const audio = { paused: true, ended: false, currentTime: 0, duration: 200, src: '' };
Object.defineProperties(state.audioEl, {
  ...Object.fromEntries(
    Object.keys(audio).map((key) => [
      key,
      {
        get: () => Reflect.get(audio, key),
        set(value: unknown) {
          Reflect.set(audio, key, value);
          if (key === 'src') Object.assign(audio, { currentTime: 0, ended: false });
          if (key === 'currentTime') audio.ended = false;
        },
      },
    ]),
  ),
  play: {
    async value() {
      audio.paused = false;
    },
  },
  pause: {
    value() {
      audio.paused = true;
    },
  },
});

const playing = () => decodeURIComponent(/file\/(.*)\?/.exec(audio.src)?.[1] ?? '');

async function endTrack(): Promise<void> {
  Object.assign(audio, { ended: true, currentTime: audio.duration });
  await page.renderNowPlaying();
}

const sent: { path: string; json: unknown }[] = [];
const reportsTo = (path: string) => sent.filter((request) => request.path === path).map(({ json }) => json);

render(
  document.body,
  html`<div id="nowplaying"></div><div id="dtbPlayer"></div><div id="pageModalBackdrop"></div><aside id="queuePanel"></aside>`,
);
startHost();
startPlayback();
startNowPlaying();
startQueuePanel();
startPlayerBars();

beforeEach(() => {
  provide(page, {
    request: answerWith((path, { json }) => {
      sent.push({ path, json });
      return { ok: true };
    }),
    async updateNpArtIfNeeded() {},
  });
  Object.assign(state, { shuffleOn: false, repeatMode: 'off', radioModeActive: false, communityQueue: [] });
  state.listenAlongState = { active: false, userId: null, lastTrack: null };
  state.jamState = { inJam: false };
});

describe('the queue', () => {
  it('plays a shuffled list from the chosen track on, and every other track once', () => {
    state.shuffleOn = true;
    const list = Array.from({ length: 50 }, (_, index) => `${index}.mp3`);
    const { queue, index } = buildQueue(list, 7);
    expect([index, queue[0], queue.toSorted()]).toEqual([0, '7.mp3', list.toSorted()]);
    expect(queue.slice(1)).not.toEqual(list.toSpliced(7, 1));
  });

  it('gets the order of its list back when shuffle ends, and plays on a track that the list lacks', async () => {
    await playList(LIST, 1);
    await API.updateQueue([D, ...LIST], 0);
    state.currentTrackName = D;
    toggleShuffle();
    toggleShuffle();
    expect([state.currentQueue, state.currentIndex, state.currentTrackName]).toEqual([LIST, 0, D]);
    expect(playing()).toBe(B);
  });

  it('follows a track that is renamed, and loses one that is deleted unless it plays', async () => {
    await playList(LIST, 1);
    replaceInQueue(B, D);
    replaceInQueue(D);
    replaceInQueue(A);
    expect([state.currentQueue, state.currentIndex, state.currentTrackName]).toEqual([[D, C], 0, D]);
  });

  it('is still there after a stop, and plays on from the same track', async () => {
    await playList(LIST, 1);
    await stopPlayback();
    await togglePlay();
    expect([state.currentTrackName, audio.paused]).toEqual([B, false]);
  });

  it('skips round both ends, whatever the repeat mode', async () => {
    await playList(LIST, 2);
    await page.playNextInQueue();
    const first = playing();
    await page.playPrevInQueue();
    expect([first, playing()]).toEqual([A, C]);
  });
});

it.each([
  ['off', 0, [B, true]],
  ['off', 2, [C, false]],
  ['all', 2, [A, true]],
  ['one', 1, [B, true]],
] as const)('with repeat "%s", goes on after track %i as it should', async (mode, index, expected) => {
  await playList(LIST, index);
  while (state.repeatMode !== mode) cycleRepeatMode();
  await endTrack();
  expect([playing(), !audio.ended]).toEqual(expected);
});

describe('while something else plays', () => {
  it('leaves the transport alone when listening along', async () => {
    await playList(LIST, 0);
    state.listenAlongState = { active: true, userId: 7, lastTrack: A };
    await Promise.all([togglePlay(), page.playNextInQueue()]);
    toggleShuffle();
    cycleRepeatMode();
    expect([playing(), audio.paused, state.shuffleOn, state.repeatMode]).toEqual([A, false, false, 'off']);
    expect((await API.playerState()).art).toContain('/api/listen/art/7/');
  });

  it('hands play and skip to the radio, and stops it for a track', async () => {
    const radio = {
      toggleRadioPlayPause: vi.fn(),
      playCommunityQueueIndex: vi.fn(),
      stopRadioPlayer: vi.fn(),
    };
    provide(page, radio);
    await playList(LIST, 0);
    Object.assign(state, { radioModeActive: true, communityQueue: LIST, communityQueueIndex: 1 });
    await togglePlay();
    await page.playNextInQueue();
    expect([playing(), audio.paused]).toEqual([A, false]);
    expect(radio.toggleRadioPlayPause).toHaveBeenCalledOnce();
    expect(radio.playCommunityQueueIndex).toHaveBeenCalledWith(2);
    await playList(LIST, 1);
    expect(radio.stopRadioPlayer).toHaveBeenCalledOnce();
  });

  it('leaves a jam before it plays', async () => {
    await playList(LIST, 0);
    await API.pause();
    state.jamState = { inJam: true };
    const leaveJam = vi.fn(async () => {
      state.jamState = { inJam: false };
    });
    provide(page, { leaveJam });
    await togglePlay();
    expect([leaveJam.mock.calls.length, audio.paused]).toEqual([1, false]);
  });
});

it('reports a change of track or play state once, however many runs overlap', async () => {
  await playList(LIST, 0);
  await page.renderNowPlaying();
  audio.currentTime = 90;
  await page.renderNowPlaying();
  sent.length = 0;

  await API.next();
  await Promise.all([page.renderNowPlaying(), page.renderNowPlaying(), page.renderNowPlaying()]);
  await togglePlay();
  await page.renderNowPlaying();

  expect(reportsTo('/api/plays/report')).toEqual([
    { track_name: A, position_ms: 90_000, duration_ms: 200_000 },
  ]);
  expect(reportsTo('/api/listen/report')).toEqual([
    { track_name: B, playing: true, position_ms: 0, duration_ms: 200_000 },
    { track_name: B, playing: false, position_ms: 0, duration_ms: 200_000 },
  ]);
});
