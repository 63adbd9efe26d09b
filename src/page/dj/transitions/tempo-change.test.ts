// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { provide, state } from '../../core/page';
import type { MixPlan } from '../../facades/dj';
import { leaveRamp, startGlide, startRamp } from './tempo-change';

const audioEl = { playbackRate: 1, currentTime: 100, preservesPitch: true };
provide(state, { audioEl: audioEl as HTMLAudioElement, currentTrackName: 'a' });

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test('a song that was to meet another tempo finds back to its own', () => {
  startRamp({ rateOut: 0.95 } as MixPlan, 110);
  audioEl.currentTime = 108;
  vi.advanceTimersByTime(100);
  expect(audioEl.playbackRate).toBeCloseTo(0.96);
  leaveRamp();
  vi.advanceTimersByTime(1000);
  expect(audioEl.playbackRate).toBeGreaterThan(0.96);
  expect(audioEl.playbackRate).toBeLessThan(0.98);
  vi.advanceTimersByTime(5000);
  expect(audioEl.playbackRate).toBe(1);
});

test.for([
  { what: 'was slowed down to get in step', rate: 0.99, mix: 1, soon: 1 },
  { what: 'still waited at its beginning', rate: 0.0625, mix: 1.045, soon: 1 },
  { what: 'ran faster than the mix', rate: 1.2, mix: 1.045, soon: 1.042 },
])('a new song that $what goes on at once as it should', ({ rate, mix, soon }) => {
  audioEl.playbackRate = rate;
  startGlide(mix);
  vi.advanceTimersByTime(310);
  expect(audioEl.playbackRate).toBeCloseTo(soon);
  vi.advanceTimersByTime(10_000);
  expect(audioEl.playbackRate).toBe(1);
});
