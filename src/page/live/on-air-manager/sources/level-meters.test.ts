// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { follow, levelText, silent } from './level-meters';

it('jumps up with the sound, sinks slowly, and holds its highest point for a moment', () => {
  let level = follow(silent(), -6, 0);
  const shown = (db: number, now: number) => {
    level = follow(level, db, now);
    return [Math.round(level.show), level.peak];
  };
  expect(shown(-120, 1000)).toEqual([-32, -6]);
  expect(shown(-30, 1500)).toEqual([-30, -6]);
  expect(shown(-50, 1600)).toEqual([-33, -50]);
  // The pane was hidden for a minute.
  expect(shown(-20, 60_000)).toEqual([-20, -20]);
});

it.each([
  [-120, '–∞'],
  [-59, '–∞'],
  [-12.4, '−12 dB'],
  [-0.04, '0 dB'],
])('writes %d as "%s"', (db, text) => {
  expect(levelText(db)).toBe(text);
});
