// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest';
import { createSyncedSound } from './synced-sound';

it('asks a server that is silent again, but gives a slow one the time to answer', async () => {
  vi.useFakeTimers();
  const sound = createSyncedSound({ joinsChain: false });
  const askedAfter: number[] = [];
  Object.defineProperty(sound.element, 'src', {
    set: () => askedAfter.push(Math.round(performance.now() / 1000)),
  });
  const follow = () =>
    sound.follow('https://server/1', { isPlaying: true, positionMs: 0, askedAt: performance.now() });
  const polling = setInterval(follow, 1000);
  await vi.advanceTimersByTimeAsync(60_000);
  clearInterval(polling);
  const [first = 0, ...others] = askedAfter;
  expect(others.map((second) => second - first)).toEqual([9, 26, 59]);
});
