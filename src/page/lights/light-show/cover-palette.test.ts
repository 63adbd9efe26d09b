// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { coverColors } from './cover-palette';

type Pixel = readonly [red: number, green: number, blue: number];
const GREY: Pixel = [120, 118, 121];

/** A picture of these colours, each as often as it says. */
const picture = (...parts: (readonly [count: number, color: Pixel])[]) =>
  Uint8ClampedArray.from(
    parts.flatMap(([count, color]) =>
      Array(count)
        .fill([...color, 255])
        .flat(),
    ),
  );

const hues = (pixels: Uint8ClampedArray) =>
  coverColors(pixels)?.map((color) => color.map((value) => Math.round(value)).join(''));

it.each([
  [
    'the commonest first, and no two alike',
    picture([30, [20, 30, 220]], [50, [230, 20, 20]], [20, [230, 60, 20]]),
    ['100', '001'],
  ],
  [
    'its opposite and white with a single one',
    picture([50, [230, 20, 20]], [90, GREY]),
    ['100', '011', '111'],
  ],
  ['none of a cover in grey', picture([90, GREY], [9, [0, 0, 0]]), undefined],
])("takes a cover's colours: %s", (_, pixels, colors) => {
  expect(hues(pixels)).toEqual(colors);
});
