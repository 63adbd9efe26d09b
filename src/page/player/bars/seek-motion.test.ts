// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { animateFill, prepareFills } from './seek-motion';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it('runs with the music, and heeds only writes that are noticeably off', () => {
  const [track, fill] = [document.createElement('div'), document.createElement('div')];
  // The test's own style object, since that of happy-dom can't be intercepted.
  let shown = '';
  const style = { setProperty: (_: string, width: string) => (shown = width) };
  Object.defineProperty(fill, 'style', { value: style });
  animateFill(fill, track).fit(400);

  const meta = (playing: boolean) => prepareFills(200_000, playing);
  const seen: number[] = [];
  const after = (milliseconds: number, width?: string) => {
    vi.advanceTimersByTime(milliseconds);
    if (width) fill.style.width = width;
    seen.push(Math.round(Number.parseFloat(shown)));
  };

  after(0, '40%');
  after(5000);
  meta(true);
  after(5000);
  after(0, '40%');
  after(20_000);
  after(0, '50.2%');
  after(0, '70%');
  after(20_000);
  meta(false);
  after(5000);
  meta(true);
  after(5000);
  after(0, '80%');
  after(60_000);
  expect(seen).toEqual([40, 40, 40, 40, 50, 50, 70, 80, 80, 80, 80, 100]);

  after(0, '12px');
  after(5000);
  expect(shown).toBe('12px');
});
