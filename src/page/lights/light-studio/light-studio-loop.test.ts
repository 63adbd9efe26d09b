// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest';
import { rig } from '../light-show/show-rig';
import { measure, qual, resetQuality } from './light-studio-loop';

const draw = (pictures: number, took: number) => {
  for (let picture = 0; picture < pictures; picture++) measure(took);
  return qual().fps;
};

beforeEach(() => {
  rig.settings.quality = 'auto';
  resetQuality();
});

it('lowers the quality once a machine is too slow, and leaves it until another is chosen', () => {
  expect([draw(60, 40), draw(10, 40), draw(200, 5)]).toEqual([30, 20, 20]);
  resetQuality();
  expect(qual().fps).toBe(30);
});

it('takes no machine for slow whose first pictures took long', () => {
  expect([draw(3, 900), draw(87, 10), draw(200, 25)]).toEqual([30, 30, 30]);
});

it('keeps to the quality that the user has chosen', () => {
  rig.settings.quality = 'high';
  expect(draw(200, 200)).toBe(60);
});
