// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { Fixture, FixtureChannel } from '../../../facades/lights';
import { rig } from '../../light-show/show-rig';
import { studio } from '../light-studio-state';
import { aimZone, zoneWheel } from './plan-zones';

const heads = [0, 1, 2];
const zones = () => bar.zones ?? [];
let bar: Fixture;

/** A bar with three heads that tilt, and the channels that it needs to pan. */
function open(pans: readonly FixtureChannel[]): void {
  const ch = [...pans, ...heads.map((h) => ({ t: 'tilt', h }) as const)];
  bar = { id: 'bar', k: 'mh', mount: 'ceil', pos: { x: 0, y: 0, z: 2.6 }, pr: 540, tr: 220, ch } as Fixture;
  Object.assign(bar, { zoneOn: true, zones: heads.map(() => ({ p: 0.5, t: 0.4, w: 20, h: 3 })) });
  Object.assign(rig.settings, { room: { w: 6, d: 5, h: 2.8 }, fixtures: [bar] });
}

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(studio, { tab: 'fx', editing: 'bar', zSel: 1 });
});

it('turns all heads of a bar with one motor, and tilts each on its own', () => {
  open([{ t: 'pan' }]);
  aimZone(bar, 1, { x: 1, y: 1 });
  expect(zones().map(({ p }) => p)).toEqual(heads.map(() => 0.5833));
  expect(zones().map(({ t }) => t === 0.4)).toEqual([true, false, true]);
});

it('takes the many small turns of a swipe on a touchpad for a few steps', () => {
  open(heads.map((h) => ({ t: 'pan', h })));
  for (let turn = 0; turn < 40; turn++) zoneWheel(new WheelEvent('wheel', { deltaY: -3, cancelable: true }));
  expect(zones()[1]?.w).toBeLessThan(30);
});

it('scales by the wheel, also what is small, and within its limits', () => {
  open(heads.map((h) => ({ t: 'pan', h })));
  const turn = (deltaY: number, times: number) => {
    for (let time = 0; time < times; time++) zoneWheel(new WheelEvent('wheel', { deltaY, cancelable: true }));
    return zones()[1];
  };
  expect(turn(-100, 1)).toMatchObject({ w: 22, h: 4 });
  expect(turn(-100, 60)).toMatchObject({ w: 180, h: 90 });
  expect(turn(100, 90)).toMatchObject({ w: 2, h: 2 });
  expect(zones()[0]).toMatchObject({ w: 20, h: 3 });
});
