// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import { cfg, inMegabits, vbr } from './manager-settings';

// Object.assign copies an undefined fps too, so the last case doesn't keep the 30 of the case
// before it; unknown qualities count like 720.
it.each([
  ['1080', '60', ['12,0', '18,0', '26,4']],
  ['720', '30', ['5,0', '7,5', '11,0']],
  ['4320', undefined, ['5,0', '7,5', '11,0']],
] as const)('at %sp and %s pictures a second needs these megabits', (quality, fps, rates) => {
  Object.assign(cfg, { fps });
  expect((['normal', 'hoch', 'max'] as const).map((boost) => inMegabits(vbr(quality, boost)))).toEqual(rates);
});
