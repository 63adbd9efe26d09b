// @vitest-environment happy-dom
/** What is decided before a mix: from older settings, the queue, and a song's map. */
import { expect, it, test, vi } from 'vitest';
import { state } from '../../core/page';
import type { MixAnalysis, SongMapRecord } from '../../facades/dj';
import '../../modules';
import { songMapOf } from '../song-map/song-map';
import { withMap } from './song-map-structure';
import { nextTrack } from './what-follows';

vi.mock(import('../song-map/song-map'), { spy: true });

test.for([
  [{ enabled: false }, 'off'],
  [{ enabled: true }, 'crossfade'],
  [{ enabled: false, mode: 'smart' }, 'smart'],
  [{}, 'smart'],
] as const)('settings stored as %o mean the mode %s', async ([stored, mode]) => {
  vi.resetModules();
  localStorage.setItem('kavoron_crossfade_v1', JSON.stringify(stored));
  expect((await import('./transition-settings')).settings.mode).toBe(mode);
});

test.for([
  { queue: ['a', 'b'], index: 0, repeatMode: 'off', next: 'b' },
  { queue: ['a', 'b'], index: 1, repeatMode: 'off', next: undefined },
  { queue: ['a', 'b'], index: 1, repeatMode: 'all', next: 'a' },
  { queue: ['a'], index: 0, repeatMode: 'all', next: undefined },
  { queue: ['a', 'b'], index: 0, repeatMode: 'one', next: undefined },
] as const)('after entry $index of $queue with repeat $repeatMode comes $next', (now) => {
  Object.assign(state, { currentQueue: now.queue, currentIndex: now.index, repeatMode: now.repeatMode });
  expect(nextTrack()).toBe(now.next);
});

it('gives a song that this device has analysed the parts of its map', () => {
  const beats = (...levels: number[]) =>
    levels.map((level) => String.fromCharCode(level).repeat(16)).join('');
  // Four bars each, at two seconds a bar.
  const map = {
    bpm: 120,
    off: 0.5,
    beats: 64,
    sections: [
      { s: 0, e: 4, type: 'intro' },
      { s: 4, e: 8, type: 'drop' },
      { s: 8, e: 12, type: 'main' },
      { s: 12, e: 16, type: 'outro' },
    ],
    k: beats(0, 255, 255, 200),
    l: beats(100, 200, 200, 0),
  } as unknown as SongMapRecord;
  vi.mocked(songMapOf).mockReturnValue(map);
  const own = { v: 4, bpm: 119 } as MixAnalysis;
  expect(withMap(own, 'a')).toMatchObject({
    v: 6,
    bpm: 120,
    cueIn: 0.5,
    beatStart: 8.5,
    mainStart: 8.5,
    mainEnd: 24.5,
    mainEnds: [24.5],
    introBars: 4,
    outroBars: 4,
    introKind: 'soft',
    outroKind: 'dj',
  });
  const served = { v: 6, src: 'server', bpm: 119 } as MixAnalysis;
  expect(withMap(served, 'a')).toBe(served);
});
