/*
 * Checks which colour is taken from hand-made pixels, and that the accent made of a colour
 * contrasts with a dark ground.
 */
import { expect, it } from 'vitest';
import { mainColor, readable } from './cover-accent';

const cover = (...pixels: [number, number, number, number?][]) =>
  new Uint8ClampedArray(pixels.flatMap(([red, green, blue, alpha = 255]) => [red, green, blue, alpha]));

it('takes the strongest colour that can be seen, and the mean of a cover that has none', () => {
  // The second pixel wins with a saturation of 140 / 180 = 0.78: the third is purer but no
  // brighter than 40, and the last has an alpha below 200.
  expect(mainColor(cover([200, 190, 190], [180, 40, 60], [30, 0, 0], [255, 0, 0, 120]))).toEqual([
    180, 40, 60,
  ]);
  expect(mainColor(cover([100, 100, 100], [200, 200, 200]))).toEqual([150, 150, 150]);
  expect(mainColor(cover([255, 0, 0, 199]))).toBeNull();
});

it.each([
  ['black blue', [2, 3, 48], 2],
  ['deep red', [90, 5, 5], 0],
  ['white', [255, 255, 255], null],
  ['pale yellow', [255, 250, 190], null],
] as const)('makes %s readable on the dark player', (_, color, strongest) => {
  const accent = readable(color);
  expect(accent).toMatch(/^#[\da-f]{6}$/);
  const channels = [1, 3, 5].map((at) => Number.parseInt(accent.slice(at, at + 2), 16));
  const [red = 0, green = 0, blue = 0] = channels.map((channel) => ((channel / 255 + 0.055) / 1.055) ** 2.4);
  // The WCAG contrast ratio against a ground of luminance 0.005, to which the formula adds 0.05.
  const contrast = (0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05) / 0.055;
  expect(contrast).toBeGreaterThan(4.5);
  expect(contrast).toBeLessThan(19);
  if (strongest !== null) expect(Math.max(...channels)).toBe(channels[strongest]);
});
