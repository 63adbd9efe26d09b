import { expect, it } from 'vitest';
import { FOCUS, layOutPicture } from './picture-layout';

const card = { width: 420, height: 520 };
const TITLE_HEIGHT = 60;
const PROGRESS_TOP = 385;

it.each(Object.entries(FOCUS))('%s: the title keeps clear of the logo and of the progress', (_, focus) => {
  const { logo, titleTop, down } = layOutPicture(card, { width: 1000, height: 1500 }, focus);

  expect(titleTop).toBeGreaterThanOrEqual(16);
  expect(titleTop + TITLE_HEIGHT).toBeLessThan(PROGRESS_TOP);
  const clear = titleTop >= logo.y + logo.half * 1.17 || titleTop + TITLE_HEIGHT <= logo.y - logo.half * 1.17;
  expect(clear).toBe(true);
  expect(down).toBeGreaterThanOrEqual(0);
  expect(down).toBeLessThanOrEqual(100);
});

it('shows a wide picture whole in height, with the logo where it then lies', () => {
  const focus = { x: 0.5, y: 0.3, half: 0.05 };
  expect(layOutPicture(card, { width: 2000, height: 1000 }, focus)).toEqual({
    logo: { x: 210, y: 156, half: 26 },
    down: null,
    titleTop: expect.closeTo(210.07),
  });
});
