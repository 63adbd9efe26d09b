// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { songMapOf } from '../../dj/song-map/song-map';
import type { SongMapRecord } from '../../facades/dj';

vi.mock(import('../../dj/song-map/song-map'), { spy: true });

const KEY = 'kavoron_licht_cues';
localStorage.setItem(
  KEY,
  '{"Alt.mp3":[{"t":9,"type":"fog"},{"t":"x"},null,{"t":3,"type":"flash"}],"Kaputt.mp3":7}',
);

const { addCue, clearCues, delCue, getCues } = await import('./own-cues');

const stored = () => JSON.parse(localStorage.getItem(KEY) ?? '');

it('keeps cues by their time, one of a kind in a place', () => {
  expect(getCues('Alt.mp3')).toEqual([
    { t: 3, type: 'flash' },
    { t: 9, type: 'fog' },
  ]);
  expect(getCues('Kaputt.mp3')).toEqual([]);

  // Bars of two seconds, from 0.5 on.
  vi.mocked(songMapOf).mockReturnValue({ bpm: 120, off: 0.5 } as SongMapRecord);
  expect(addCue('Neu.mp3', 5.3, 'color', '#ff0000')).toEqual({ t: 4.5, type: 'color', v: '#ff0000' });
  expect(addCue('Neu.mp3', -3, 'flash')).toEqual({ t: 0, type: 'flash' });
  addCue('Neu.mp3', 4.6, 'calm');
  addCue('Neu.mp3', 4.4, 'full');
  expect(getCues('Neu.mp3').map(({ type }) => type)).toEqual(['flash', 'color', 'full']);
  expect([addCue('', 1, 'fog'), addCue('Neu.mp3', 1, 'toString')]).toEqual([null, null]);
});

it('deletes the nearest one, and leaves nothing of a track without cues', () => {
  expect(delCue('Neu.mp3', 4.6, 0.01)).toBe(false);
  expect(delCue('Neu.mp3', 4.6)).toBe(true);
  expect(getCues('Neu.mp3').map(({ type }) => type)).toEqual(['flash', 'color']);
  clearCues('Neu.mp3');
  expect(Object.keys(stored())).toEqual(['Alt.mp3']);
});
