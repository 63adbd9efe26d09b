// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { answerWith } from '../../../../test/page';
import '../../modules';
import { API, page, provide, state } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { sharedAudioEl, startRun, stopAll } from '../../people/shared-lists/shared-player';
import { startPlayback } from '../../player/playback/playback';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { startSleepTimer } from './sleep-timer';

/** An element that plays a song of three minutes by the clock. */
const song = { startedAt: 0, paused: false };
const LENGTH = 180;
const goTo = (second: number) => (song.startedAt = Date.now() - second * 1000);

const events: unknown[] = [];
const { audioEl } = state;
const timer = () => {
  if (!window.KavoronZeit) throw new Error('There is no sleep timer');
  return window.KavoronZeit;
};

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  Object.defineProperties(audioEl, {
    duration: { value: LENGTH, configurable: true },
    currentTime: { get: () => (Date.now() - song.startedAt) / 1000, set() {}, configurable: true },
    paused: { get: () => song.paused, configurable: true },
    pause: { value: () => (song.paused = true), configurable: true },
  });
  startPlayback();
  provide(page, {
    showToast: vi.fn(),
    renderNowPlaying: async () => {},
    request: answerWith((_, { json }) => {
      events.push(json);
      return { ok: true };
    }),
  });
  document.body.innerHTML = '<div id="fsMore"></div>';
  startSleepTimer();
  events.length = 0;
  song.paused = false;
  state.currentTrackName = 'Band - Lied.mp3';
  goTo(0);
  void API.setVolume(37);
});
afterEach(() => {
  timer().stopSleep();
  vi.useRealTimers();
});

it('fades over the last 30 seconds, pauses, and leaves the volume as it was', async () => {
  timer().sleep(1);
  await vi.advanceTimersByTimeAsync(29_900);
  expect(audioEl.volume).toBe(0.37);
  await vi.advanceTimersByTimeAsync(15_100);
  expect(audioEl.volume).toBeCloseTo(0.185, 2);
  // A slider that is moved now begins where the fade has taken it.
  void API.setVolume(20);
  await vi.advanceTimersByTimeAsync(14_700);
  expect([song.paused, audioEl.volume < 0.01]).toEqual([false, true]);
  await vi.advanceTimersByTimeAsync(600);
  expect([song.paused, audioEl.volume, localStorage.getItem('kavoron_volume')]).toEqual([true, 0.37, '0.37']);
  expect(page.showToast).toHaveBeenLastCalledWith('Gute Nacht 🌙');
  expect(events).toEqual([
    { event: 'schlaf_start', data: { minuten: 1 } },
    { event: 'schlaf_ende', data: {} },
  ]);
});

it.each([0.1, 0.3, 0.74, 1.2])('ends with the song that has %f s left, before the next one', async (left) => {
  goTo(LENGTH - left);
  timer().sleep('song');
  await vi.advanceTimersByTimeAsync(left * 1000);
  expect(song.paused).toBe(true);
});

it('gives the volume back when the user goes back in the song, or chooses anew', async () => {
  goTo(LENGTH - 10);
  timer().sleep('song');
  expect(audioEl.volume).toBeLessThan(0.2);
  goTo(20);
  await vi.advanceTimersByTimeAsync(500);
  expect(audioEl.volume).toBe(0.37);
  goTo(LENGTH - 10);
  await vi.advanceTimersByTimeAsync(500);
  timer().sleep(90);
  expect([audioEl.volume, document.querySelector('.zt-t')?.textContent]).toEqual([0.37, '1:30 h']);
});

it('silences what plays in place of the queue, softly too', async () => {
  song.paused = true;
  const levels: number[] = [];
  const now = { playing: true, current: 'Sender', position_ms: 0, duration_ms: 0, art: '', live: true };
  const radio: PlaybackSource = {
    kind: 'radio',
    end: () => (now.playing = false),
    pause: () => (now.playing = false),
    served: { now: () => now, setVolume: (level) => levels.push(level) },
  };
  startSource(radio);
  state.currentVolumeLevel = 60;
  timer().sleep(1);
  await vi.advanceTimersByTimeAsync(45_000);
  expect(levels.at(-1)).toBeCloseTo(30, 0);
  await vi.advanceTimersByTimeAsync(16_000);
  expect([now.playing, levels.at(-1), audioEl.volume]).toEqual([false, 60, 0.37]);
  sourceEnded(radio);
});

it.each([1, 'song'] as const)('fades a shared list too, until %s is over', async (choice) => {
  song.paused = true;
  const playing = { paused: false, startedAt: Date.now() - (LENGTH - 60) * 1000 };
  Object.defineProperties(sharedAudioEl, {
    duration: { value: LENGTH, configurable: true },
    currentTime: { get: () => (Date.now() - playing.startedAt) / 1000, configurable: true },
    paused: { get: () => playing.paused, configurable: true },
  });
  const rest = () => (playing.paused = true);
  const nothing = () => {};
  startRun({
    kind: 'list',
    listId: 1,
    track: () => undefined,
    toggle: nothing,
    close: nothing,
    rest,
    ended: nothing,
  });
  timer().sleep(choice);
  await vi.advanceTimersByTimeAsync(45_000);
  expect([playing.paused, sharedAudioEl.volume]).toEqual([false, expect.closeTo(0.5, 1)]);
  await vi.advanceTimersByTimeAsync(16_000);
  expect([playing.paused, sharedAudioEl.volume, audioEl.volume]).toEqual([true, 1, 0.37]);
  stopAll();
});

it("doesn't end the next user's music", async () => {
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  timer().sleep(1);
  setAuthUser({ id: 2, name: 'Mira', email: '' });
  await vi.advanceTimersByTimeAsync(61_000);
  expect([song.paused, audioEl.volume]).toEqual([false, 0.37]);
});
