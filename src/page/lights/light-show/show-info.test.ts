// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { songMapOf } from '../../dj/song-map/song-map';
import type { SongMapRecord } from '../../facades/dj';
import { tvInfo } from './show-info';
import { rig } from './show-rig';

vi.mock(import('../../dj/song-map/song-map'), { spy: true });

const map = {
  bpm: 127.9999,
  off: 0.25,
  cues: [30, 60, 120].map((t) => ({ t, type: t === 30 ? 'build' : 'drop' })),
} as unknown as SongMapRecord;

beforeEach(() => {
  vi.mocked(songMapOf).mockReturnValue(map);
  Object.assign(rig.settings, { on: true, artColors: false, palette: 'custom', custom: ['#FF8000'] });
  Object.assign(rig.music, { playing: true, track: 'Lied.mp3', map: true, grid: true, beatNo: 0, phase: 0 });
});

it.each([
  [59.5, 60],
  [60.5, 60],
  [61.5, 120],
  [121.5, 0],
])('at %f s names the drop at %i s', (position, drop) => {
  const beats = ((position - map.off) * map.bpm) / 60;
  Object.assign(rig.music, { beatNo: Math.floor(beats), phase: beats % 1 });
  expect(tvInfo()).toMatchObject({ drop, bpm: 128, off: 0.25, pal: ['#ff8000', '#ff8000'] });
});

it('tells nothing of silence, of other sounds, and of lights that are off', () => {
  for (const change of [{ playing: false }, { track: '~ext' }, { track: '' }]) {
    const before = { ...rig.music };
    Object.assign(rig.music, change);
    expect(tvInfo(), JSON.stringify(change)).toBeNull();
    Object.assign(rig.music, before);
  }
  rig.settings.on = false;
  expect(tvInfo()).toBeNull();
});
