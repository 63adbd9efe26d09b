import { beforeEach, expect, it } from 'vitest';
import { parseSetup } from '../../light-show/light-settings';
import { headStates, type LightRig, newRig } from '../rig';
import { createStage, type Stage } from './stage';

const DIM = { id: 'lamp', addr: 1, ch: [{ t: 'dim' }] };
const OTHER = { id: 'other', addr: 2, ch: [{ t: 'dim' }] };
const HEAD = { id: 'head', addr: 3, k: 'mh', ch: [{ t: 'dim' }, { t: 'pan' }], panC: 0.2 };

const STROBE = { id: 'strobe', addr: 1, ch: [{ t: 'sh', o: 8, s: [16, 250] }] };

const frames = new Uint8Array(2048);
let rig: LightRig;
let stage: Stage;
let now: number;

/** The channels after so many seconds of a show that is frozen, so that only the test paints. */
function after(seconds: number): number[] {
  for (const end = now + seconds; now < end - 0.001; ) {
    now += 0.025;
    stage.next(now, 0.025, null);
  }
  return [...frames.subarray(0, 3)];
}

function show(dim: number): void {
  for (const fixture of rig.settings.fixtures) Object.assign(headStates(rig, fixture)[0] ?? {}, { dim });
}

beforeEach(() => {
  const setup = { show: true, fixtures: [DIM, OTHER, HEAD] };
  const settings = parseSetup(JSON.stringify(setup), { on: true });
  rig = newRig({ settings, songMap: () => null, cues: () => [], emit: () => {} });
  rig.manual.fx = 'freeze';
  stage = createStage(rig, frames);
  now = 100;
  show(0.4);
});

it.each([0, 2000])(
  'lets the hand win at once over a picture %i ms late, and then brings it back',
  (delay) => {
    rig.settings.outDelay = delay;
    expect(after(0.025)).toEqual([102, 102, 102]);
    rig.manual.blackout = true;
    expect(after(0.025)).toEqual([0, 0, 0]);
    rig.manual.blackout = false;
    expect(after(0.025)).toEqual([102, 102, 102]);
    rig.manual.identify = 'other';
    expect(after(0.025)).toEqual([0, 255, 0]);
    rig.manual.identify = null;
    expect(after(3)).toEqual([102, 102, 102]);
  },
);

it('shows pictures late where the lamps are to wait, but never a hand test', () => {
  rig.settings.outDelay = 2000;
  after(0.1);
  show(1);
  expect(after(1.9)).toEqual([102, 102, 102]);
  expect(after(0.15)).toEqual([255, 255, 255]);
  show(0);
  rig.manual.test = { id: 'lamp', vals: { 0: 77.9 } };
  expect(after(0.025)).toEqual([77, 0, 0]);
});

it('strobes only where that is allowed, and gives light without flicker otherwise', () => {
  rig.manual.strobe = true;
  const levels = () => new Set(Array.from({ length: 40 }, () => after(0.025)[0]));
  expect([...levels()]).toEqual([255]);
  rig.settings.strobe = true;
  expect([...levels()].sort()).toEqual([0, 255]);
});

it.each([0, 2000])(
  'stops strobing as soon as that is no longer allowed, in a picture %i ms late as well',
  (delay) => {
    const setup = { show: true, strobe: true, outDelay: delay, fixtures: [STROBE] };
    rig.settings = parseSetup(JSON.stringify(setup), { on: true });
    for (const head of headStates(rig, STROBE as never)) Object.assign(head, { dim: 1, strobe: 1 });
    expect(after(0.1)[0]).toBe(250);
    rig.settings.strobe = false;
    expect(after(0.025)[0]).toBe(8);
  },
);

it('has a stopped show dark and at rest, but for what is held', () => {
  rig.settings.show = false;
  expect(after(0.025)).toEqual([0, 0, 0]);
  expect(frames[3]).toBe(51);
  rig.manual.flash = true;
  expect(after(0.025)).toEqual([255, 255, 255]);
  rig.manual.cal = { id: 'head', pan: 1, tilt: 0.5 };
  expect([after(0.025), frames[3]]).toEqual([[0, 0, 255], 255]);
});

it('turns a whole bar along the zone of the head that is shown', () => {
  const zones = [0.5, 0.5].map((p) => ({ p, t: 0.5, w: 90, h: 10 }));
  const ch = [{ t: 'pan' }, { t: 'tilt' }, { t: 'tilt', h: 1 }];
  const setup = { fixtures: [{ id: 'bar', addr: 1, k: 'mh', ch, zones }] };
  rig.settings = parseSetup(JSON.stringify(setup), { on: true });
  rig.manual.zone = { id: 'bar', hi: 1, all: false, sweep: true };
  expect(after(0.025)[0]).not.toBe(after(0.5)[0]);
});
