// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';

vi.useFakeTimers();
vi.mock('../../account/connect/silent-copy');

import { shadowInfo } from '../../account/connect/silent-copy';
import { state } from '../../core/page';
import { mapSong } from '../../dj/song-map/song-map';
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { hear } from './heard-music';

vi.mock(import('../../dj/song-map/song-map'), { spy: true });
const analyze = vi.mocked(mapSong).mockResolvedValue(null);

it('hears the player, or the copy of another device, and has each song mapped once', () => {
  const element = { paused: false, ended: false, currentTime: 12 } as HTMLAudioElement;
  const queue = ['Eins.mp3', 'Zwei.mp3', 'Drei.mp3'];
  Object.assign(state, {
    audioEl: element,
    currentTrackName: 'Eins.mp3',
    currentQueue: queue,
    currentIndex: 0,
  });
  expect(hear()).toMatchObject({ track: 'Eins.mp3', remote: '', playing: true, position: 12, levels: null });
  hear();
  vi.advanceTimersByTime(3900);
  expect(analyze.mock.calls.map(([name]) => name)).toEqual(['Eins.mp3']);
  vi.advanceTimersByTime(200);
  expect(analyze.mock.calls.map(([name]) => name)).toEqual(['Eins.mp3', 'Zwei.mp3']);

  // A song that has its map already also sees to the next one.
  Object.assign(state, { currentTrackName: 'Zwei.mp3', currentIndex: 1 });
  hear();
  vi.advanceTimersByTime(4100);
  expect(analyze).toHaveBeenLastCalledWith('Drei.mp3', expect.any(String));

  const now = { current: 'Vier.mp3', playing: true, position_ms: 7000, duration_ms: 0, art: '' };
  const jam: PlaybackSource = { kind: 'jam', end() {}, served: { now: () => now } };
  Object.assign(element, { paused: true });
  startSource(jam);
  expect(hear()).toMatchObject({ track: '', playing: true, position: 7 });
  sourceEnded(jam);

  const station = { ...element, paused: false, currentTime: 3 } as HTMLAudioElement;
  Object.assign(state, { radioAudioEl: station });
  expect(hear()).toMatchObject({ track: '', playing: true, position: 3 });

  const silent = { ...element, paused: true };
  vi.mocked(shadowInfo).mockReturnValue({ el: silent, track: 'Drei.mp3', device: 'Küche' });
  expect(hear()).toMatchObject({ track: 'Drei.mp3', remote: 'Küche', playing: false });
});

it('asks again for a song that was left, but not while it plays', async () => {
  const play = async (track: string) => {
    vi.mocked(shadowInfo).mockReturnValue({ el: new Audio(), track, device: 'Küche' });
    for (let tick = 0; tick < 5; tick++) {
      hear();
      await vi.advanceTimersByTimeAsync(25);
    }
  };
  analyze.mockClear();
  // The copy is a moment behind the device, whose next song the player shows already.
  state.currentTrackName = 'Fünf.mp3';
  for (const track of ['Vier.mp3', 'Fünf.mp3', 'Vier.mp3']) await play(track);
  expect(analyze.mock.calls.map(([name]) => name)).toEqual(['Vier.mp3', 'Fünf.mp3', 'Vier.mp3']);
});
