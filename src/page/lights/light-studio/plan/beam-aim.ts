/** Where a beam meets the floor plan, and how a head points to a place on it. Places are metres from the room's middle. */
import { clamp } from '../../../../shared/clamp';
import type { Fixture } from '../../../facades/lights';
import { beamDir, panRange, tiltRange, turn } from '../../fixtures/beams';
import { radians } from '../../fixtures/rounding';
import { rig } from '../../light-show/show-rig';

/** How far a beam is followed that runs level. */
const FARTHEST = 30;
const LEVEL = 0.001;

/** A beam ends on the floor or the ceiling, or at the wall through which it would leave the room. */
export function hitPoint(fixture: Fixture, pan: number, tilt: number): [x: number, y: number] {
  const { w, d, h } = rig.settings.room;
  const { x, y, z } = fixture.pos;
  const [aside, up, ahead] = beamDir(fixture, pan, tilt);
  const way = up < -LEVEL ? z / -up : up > LEVEL ? (h - z) / up : FARTHEST;
  const reach = Math.min(way, FARTHEST);
  const [toX, toY] = [aside * reach, ahead * reach];
  /** The share of the way at which a wall is reached. */
  const inside = (from: number, by: number, wall: number) =>
    Math.abs(from + by) > wall ? (Math.sign(from + by) * wall - from) / by : 1;
  const share = Math.max(0, Math.min(1, inside(x, toX, w / 2), inside(y, toY, d / 2)));
  return [x + toX * share, y + toY * share];
}

/**
 * The pan and tilt that light a place: on the floor for a fixture that hangs, on the ceiling for one that stands. Of two
 * turns that lead there the one nearer to `pan0` is taken. With `panFixed` the head only tilts.
 */
export function aimAt(
  fixture: Fixture,
  x: number,
  y: number,
  pan0: number,
  panFixed: boolean,
): { p: number; t: number } {
  const { pos, mount, rot = 0 } = fixture;
  const range = radians(panRange(fixture));
  const height = Math.max(0.3, mount === 'floor' ? rig.settings.room.h - pos.z : pos.z);
  const [aside, ahead] = turn(x - pos.x, y - pos.y, -radians(rot));
  const tiltTo = (reach: number) =>
    clamp(0.5 - Math.atan2(reach, height) / radians(tiltRange(fixture)), 0, 1);
  if (panFixed) {
    const angle = (pan0 - 0.5) * range;
    return { p: pan0, t: tiltTo(aside * Math.sin(angle) + ahead * Math.cos(angle)) };
  }
  const fullTurn = (2 * Math.PI) / range;
  let p = 0.5 + Math.atan2(aside, ahead) / range;
  p += Math.round((pan0 - p) / fullTurn) * fullTurn;
  if (p < 0) p += fullTurn;
  else if (p > 1) p -= fullTurn;
  return { p: clamp(p, 0, 1), t: tiltTo(Math.hypot(aside, ahead)) };
}
