import { expect, it } from 'vitest';
import { createWatchTime } from './watch-time';

it('counts what was watched, without jumps, pauses and what is too short to tell', () => {
  const watched = createWatchTime();
  const watch = (from: number, to: number, isPlaying = true) => {
    for (let at = from; at <= to; at += 0.25) watched.moveTo(at, isPlaying);
  };
  watch(0.25, 4.25);
  expect(watched.take()).toBe(0);
  watch(600, 606.5);
  watch(606.5, 620, false);
  watch(30, 31);
  expect(watched.take()).toBe(12);
  expect(watched.take()).toBe(0);
});
