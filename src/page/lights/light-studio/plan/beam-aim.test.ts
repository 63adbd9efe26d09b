// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { Fixture } from '../../../facades/lights';
import { rig } from '../../light-show/show-rig';
import { aimAt, hitPoint } from './beam-aim';

rig.settings.room = { w: 6, d: 5, h: 2.8 };

const head = (change: Partial<Fixture> = {}) =>
  ({ mount: 'ceil', pos: { x: 0, y: 0, z: 2.6 }, pr: 540, tr: 270, ...change }) as Fixture;
const close = (values: readonly number[]) => values.map((value) => expect.closeTo(value, 3));

it.each([
  ['hangs', head()],
  ['hangs turned in a corner', head({ rot: 130, pos: { x: -2.9, y: 2.4, z: 2.5 } })],
  ['stands', head({ mount: 'floor', rot: -45, pos: { x: 2, y: -2, z: 0.5 } })],
  ['hardly turns', head({ pr: 360, tr: 180 })],
])('lights the place that a head which %s is aimed at', (_, fixture) => {
  for (const [x = 0, y = 0] of [
    [1.2, 0.7],
    [-2.5, -2],
    [0.4, 2.3],
  ]) {
    const { p, t } = aimAt(fixture, x, y, 0.5, false);
    expect(hitPoint(fixture, p, t)).toEqual(close([x, y]));
  }
});

it('turns the shorter way, and aims behind itself by its tilt where it cannot turn', () => {
  const pans = [0.9, 0.1].map((pan) => aimAt(head(), 0, -2, pan, false).p);
  expect(pans).toEqual(close([5 / 6, 1 / 6]));
  const { p, t } = aimAt(head(), 0, -2, 0.5, true);
  expect([p, t > 0.5, ...hitPoint(head(), p, t)]).toEqual([0.5, true, ...close([0, -2])]);
});

it('ends a beam at the wall that it meets', () => {
  // Level, towards the audience; and down across the corner.
  expect(hitPoint(head({ pos: { x: 1, y: 1, z: 2 } }), 0.5, 0.5 - 90 / 270)).toEqual(close([1, 2.5]));
  expect(hitPoint(head(), 0.5 + 90 / 540, 0.5 - 80 / 270)).toEqual(close([3, 0]));
});
