import { expect, it } from 'vitest';
import { createDelayLine } from './delay-line';

it('answers the newest picture that is old enough, and keeps no endless row of them', () => {
  const { next, clear } = createDelayLine<number>();
  const seen = (from: number, count: number, delay: number) =>
    Array.from({ length: count }, (_, step) => next(from + step, from + step, delay));
  expect(seen(0, 5, 2)).toEqual([0, 0, 0, 1, 2]);
  clear();
  expect(seen(6, 1, 2)).toEqual([6]);
  expect(seen(7, 500, 1000).at(-1)).toBe(107);
});
