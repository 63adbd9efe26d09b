// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { formatRate, vbr } from './stream-quality';

it.each([
  ['1080', '60', ['12,0', '18,0', '26,4']],
  ['720', '30', ['5,0', '7,5', '11,0']],
  ['4320', '30', ['5,0', '7,5', '11,0']],
] as const)('at %sp and %s pictures a second needs these megabits', (quality, fps, rates) => {
  const boosts = ['normal', 'hoch', 'max'] as const;
  expect(boosts.map((boost) => formatRate(vbr(quality, { fps, boost }) / 1e6))).toEqual(rates);
});
