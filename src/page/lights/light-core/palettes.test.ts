import { expect, it } from 'vitest';
import { smallRig } from '../../../../dev/light-charts/whole-show';
import type { LightSettings } from '../../facades/lights';
import { nearestSlot, paletteOf } from './palettes';
import { newRig } from './rig';

const RED = [1, 0, 0] as const;
const BLUE = [0, 0, 1] as const;

it.each<[string, Partial<LightSettings>, string, readonly (readonly number[])[]]>([
  ['the scene of the genre', {}, 'techno', [[1, 1, 1]]],
  ['the cover while no genre is known', {}, '', [RED, BLUE]],
  ['the cover without scene colours', { sceneColors: false }, 'techno', [RED, BLUE]],
  [
    'the user, who may mistype',
    { artColors: false, palette: 'custom', custom: ['#0000FF', 'blau'] },
    '',
    [BLUE, BLUE],
  ],
  ['a palette', { artColors: false, palette: 'rgb' }, '', [RED, [0, 1, 0], BLUE]],
  ['no palette of that name', { artColors: false, palette: 'toString' }, '', [[1, 0, 0.2]]],
])('takes the colours from %s', (_, settings, genre, colors) => {
  const rig = newRig({ settings: smallRig(settings), songMap: () => null, cues: () => [], emit: () => {} });
  rig.music.genre = genre;
  rig.coverColors = [RED, BLUE];
  const palette = paletteOf(rig);
  expect(palette.length).toBeGreaterThan(1);
  expect(palette.slice(0, colors.length)).toEqual(colors);
});

it('finds the nearest colour of each wheel', () => {
  const one = [
    [0, '#ffffff'],
    [20, '#ff0000'],
  ] as const;
  const other = [
    [0, '#ffffff'],
    [20, '#00ff00'],
  ] as const;
  expect(nearestSlot(one, 0.9, 0.1, 0)).toBe(20);
  expect(nearestSlot(other, 0.9, 0.9, 0.9)).toBe(0);
  expect(nearestSlot(other, 0.1, 0.9, 0)).toBe(20);
});
