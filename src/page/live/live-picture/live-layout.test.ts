import { expect, it } from 'vitest';
import { cameraBox, clipText, fitTo, type LayoutChoice } from './live-layout';

const chosen: LayoutChoice = {
  camPos: 'br',
  camSize: 'm',
  camShape: 'round',
  camMirror: true,
  npBar: true,
  liveBadge: true,
};
const hd = { width: 1280, height: 720 };
const fullHd = { width: 1920, height: 1080 };

it.each<[string, Partial<LayoutChoice>, boolean, typeof hd, number[]]>([
  ['in its corner', {}, true, hd, [889.6, 486.4, 358.4, 201.6, 18]],
  ['above the song', { camPos: 'bl' }, true, hd, [32, 416.4, 358.4, 201.6, 18]],
  ['without a song', { camPos: 'bl' }, false, hd, [32, 486.4, 358.4, 201.6, 18]],
  ['without the song bar', { camPos: 'bl', npBar: false }, true, hd, [32, 486.4, 358.4, 201.6, 18]],
  ['below the badge', { camPos: 'tl' }, true, hd, [32, 82, 358.4, 201.6, 18]],
  ['without the badge', { camPos: 'tl', liveBadge: false }, true, hd, [32, 32, 358.4, 201.6, 18]],
  ['as a circle', { camPos: 'tr', camShape: 'circle', camSize: 's' }, true, hd, [992, 32, 256, 256, 128]],
  ['with sharp corners', { camShape: 'rect', camSize: 'l' }, true, fullHd, [1142.4, 621.6, 729.6, 410.4, 2]],
])('the camera lies beside the screen %s', (_, choice, showsSong, picture, [x, y, width, height, radius]) => {
  const box = cameraBox(picture, { ...chosen, ...choice }, showsSong);
  const rounded = Object.entries(box).map(([name, length]) => [name, Math.round(length * 10) / 10]);
  expect(Object.fromEntries(rounded)).toEqual({ x, y, width, height, radius });
});

it.each([
  ['contain', { width: 1280, height: 800 }, { x: 64, y: 0, width: 1152, height: 720 }],
  ['cover', { width: 640, height: 480 }, { x: 0, y: -120, width: 1280, height: 960 }],
  ['cover', { width: 0, height: 0 }, { x: 0, y: 0, width: 1280, height: 720 }],
] as const)('a source keeps its proportions (%s)', (how, source, place) => {
  expect(fitTo(source, { x: 0, y: 0, ...hd }, how)).toEqual(place);
});

it.each([
  ['Kurz', 5, 'Kurz'],
  ['Ein langer Titel', 6, 'Ein l…'],
  ['🎧🎧🎧🎧', 3, '🎧🎧…'],
  ['Ein langer Titel', 0, 'E…'],
])('a text that is too long ends in an ellipsis', (text, limit, shown) => {
  expect(clipText(text, limit, (part) => [...part].length)).toBe(shown);
});
