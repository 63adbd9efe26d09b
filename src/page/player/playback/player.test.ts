// @vitest-environment happy-dom
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import type { TrackName } from '../../../shared/records';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser, storeToken } from '../../core/session';
import { startHost } from '../../server/api';
import { html, render } from '../../ui/markup/markup';
import { startPlayerBars } from '../bars/player-bars';
import { changeVolume } from '../bars/volume';
import { startNowPlaying } from '../now-playing/now-playing';
import { startQueuePanel } from '../queue/queue-panel';
import {
  buildQueue,
  cycleRepeatMode,
  playList,
  replaceInQueue,
  toggleShuffle,
} from '../queue/shuffle-and-repeat';
import { startPlayback } from './playback';
import { endSources, type ServedSource, type SourceKind, startSource } from './sources';
import { canSeek, playPrevInQueue, stopPlayback, togglePlay } from './transport';

const [A, B, C, D] = ['Band - A.mp3', 'Band - B.mp3', 'Band - C.mp3', 'D.mp3'] as const;
const LIST: TrackName[] = [A, B, C];

/** Plays nothing, but behaves as the media element of a browser does. */
const audio = { paused: true, ended: false, readyState: 4, currentTime: 0, duration: 200, src: '' };
/** Why it doesn't play. */
let refusal: DOMException | undefined;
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
      if (refusal) throw refusal;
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
  });
  endSources();
  refusal = undefined;
  Object.assign(state, { shuffleOn: false, repeatMode: 'off' });
});

describe('the queue', () => {
  it('plays a shuffled list from the chosen track on, and every other track once', () => {
    state.shuffleOn = true;
    const list = Array.from({ length: 50 }, (_, index) => `${index}.mp3`);
    const { queue, index } = buildQueue(list, 7);
    expect([index, queue[0], queue.toSorted()]).toEqual([0, '7.mp3', list.toSorted()]);
    expect(queue.slice(1)).not.toEqual(list.toSpliced(7, 1));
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

  it('goes on by a click on its current row, which never pauses it, and says whether it plays', async () => {
    const heading = () => document.querySelector('.qrow.current')?.previousElementSibling?.textContent;
    const click = () => document.querySelector<HTMLElement>('.qrow.current')?.click();
    await playList(LIST, 0);
    await page.renderNowPlaying();
    const playing = heading();
    await togglePlay();
    await vi.waitFor(() => expect([playing, heading()]).toEqual(['Jetzt läuft', 'Pausiert']));
    audio.currentTime = 90;
    click();
    click();
    await vi.waitFor(() => expect(heading()).toBe('Jetzt läuft'));
    expect([audio.paused, audio.currentTime]).toEqual([false, 90]);

    await stopPlayback();
    click();
    await vi.waitFor(() => expect([state.currentTrackName, audio.paused]).toEqual([A, false]));
  });

  it('skips round both ends, whatever the repeat mode', async () => {
    await playList(LIST, 2);
    await page.playNextInQueue();
    const first = playing();
    await playPrevInQueue();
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
  const start = (kind: SourceKind, served: ServedSource) => startSource({ kind, end() {}, served });

  it('leaves the transport alone when listening along', async () => {
    await playList(LIST, 0);
    state.listenAlongState = { active: false, userId: 7, lastTrack: A };
    start('along', {});
    await state.audioEl.play();
    await Promise.all([togglePlay(), page.playNextInQueue(), endTrack()]);
    toggleShuffle();
    cycleRepeatMode();
    expect([playing(), audio.paused, state.shuffleOn, state.repeatMode]).toEqual([A, false, false, 'off']);
    expect((await API.playerState()).art).toContain('/api/listen/art/7/');
  });

  it('hands the buttons to the radio and shows it, and reports only that the own song has stopped', async () => {
    storeToken('abc');
    await playList(LIST, 0);
    await page.renderNowPlaying();
    const radio = { toggle: vi.fn(), next: vi.fn(), setVolume: vi.fn() };
    const now = {
      current: 'Radio Eins',
      art: '',
      playing: true,
      position_ms: 9000,
      duration_ms: 0,
      live: true,
    };
    start('radio', { ...radio, now: () => now });
    sent.length = 0;
    await togglePlay();
    await page.playNextInQueue();
    await playPrevInQueue();
    changeVolume(40);
    const text = (id: string) => document.getElementById(id)?.textContent;
    expect([playing(), audio.paused, canSeek()]).toEqual([A, true, false]);
    const json = { track_name: A, playing: false, position_ms: 0, duration_ms: 200_000 };
    expect(sent).toEqual([{ path: '/api/listen/report', json }]);
    expect(Object.values(radio).map(({ mock }) => mock.calls)).toEqual([[[]], [[]], [[40]]]);
    expect([text('dtbTitle'), text('dtbTimeTotal')]).toEqual(['Radio Eins', 'LIVE']);
    expect(document.getElementById('dtbPrevBtn')?.hidden).toBe(true);
    await playList(LIST, 1);
    await page.renderNowPlaying();
    expect([text('dtbTitle'), text('dtbTimeTotal')]).toEqual(['Band - B', '3:20']);
    expect(document.getElementById('dtbPrevBtn')?.hidden).toBe(false);
  });

  it("never reports a friend's song as the user's own, not even when a station takes its place", async () => {
    storeToken('abc');
    await playList(LIST, 0);
    start('along', {});
    await page.renderNowPlaying();
    start('radio', {
      now: () => ({ current: 'Radio Eins', art: '', playing: true, position_ms: 0, duration_ms: 0 }),
    });
    await page.renderNowPlaying();
    const tracks = reportsTo('/api/listen/report').map((report) => Reflect.get(Object(report), 'track_name'));
    expect(tracks.slice(-2)).toEqual([null, null]);
  });

  it('has Discord no longer name the song that has paused', async () => {
    const shown: (string | undefined)[] = [];
    vi.stubGlobal('DesktopBridge', {
      reportNowPlaying() {},
      updateDiscordActivity: ({ details }: { details: string }) => shown.push(details),
      clearDiscordActivity: () => shown.push(undefined),
    });
    setAuthUser({ id: 1, name: 'Lena', email: '' });
    await playList(LIST, 2);
    await page.renderNowPlaying();
    await vi.waitFor(() => expect(shown.at(-1)).toBe('C'));
    start('radio', {
      now: () => ({ current: 'Radio Eins', art: '', playing: true, position_ms: 0, duration_ms: 0 }),
    });
    await page.renderNowPlaying();
    expect(shown.at(-1)).toBeUndefined();
    vi.unstubAllGlobals();
  });
});

it('leaves it to the recovery to say why a song does not come, also when the next one loads already', async () => {
  await playList(LIST, 0);
  refusal = new DOMException('no supported source was found', 'NotSupportedError');
  await page.playNextInQueue();
  expect(playing()).toBe(B);
});

it('pauses when the user signs out', async () => {
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  await playList(LIST, 0);
  setAuthUser(null);
  await vi.waitUntil(() => audio.paused);
  expect(state.currentQueue).toEqual(LIST);
});

it('reports a change of track or play state once, however many runs overlap', async () => {
  storeToken('abc');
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
