/** What the light show offers to those who add fixtures and place them, for the page's own setup. */
import type { LightSettings, LightShow } from '../../facades/lights';
import { backWall, beamDir, hitsWall } from '../fixtures/beams';
import { calPose, realPan, realTilt } from '../fixtures/calibration';
import { loadDb } from '../fixtures/fixture-database';
import { GEN } from '../fixtures/general-fixtures';
import { hasPan, headCount } from '../fixtures/heads';
import * as patch from '../fixtures/patch';
import { importQxf } from '../fixtures/qlc-definitions';
import { autoPlace, fitRoom } from '../fixtures/room-placement';
import { initZones, splitZones } from '../fixtures/zones';
import { CH_TYPES, KINDS } from './fixture-words';
import { rig, save } from './show-rig';

/** With the current settings in front of what it is called with. */
const withSettings =
  <Args extends unknown[], Result>(work: (settings: LightSettings, ...args: Args) => Result) =>
  (...args: Args): Result =>
    work(rig.settings, ...args);

const saving =
  <Args extends unknown[], Result>(change: (settings: LightSettings, ...args: Args) => Result) =>
  (...args: Args): Result => {
    const result = change(rig.settings, ...args);
    save();
    return result;
  };

export const fixtureOperations = {
  GEN,
  CH_TYPES,
  KINDS,
  headCount,
  hasPan,
  calPose,
  realPan,
  realTilt,
  loadDb,
  importQxf: saving(importQxf),
  addFixture: saving(patch.addFixture),
  dupFixture: saving(patch.dupFixture),
  removeFixture: saving(patch.removeFixture),
  planAddrs: withSettings(patch.planAddrs),
  freeAddr: withSettings(patch.freeAddr),
  overlaps: withSettings(patch.overlaps),
  uniCount: withSettings(patch.uniCount),
  fitRoom: withSettings(fitRoom),
  autoPlace: withSettings(autoPlace),
  initZones: withSettings(initZones),
  splitZones: withSettings(splitZones),
  _walls: { beamDir, backWall: withSettings(backWall), hitsWall: withSettings(hitsWall) },
} satisfies Partial<LightShow>;
