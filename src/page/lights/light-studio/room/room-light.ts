/** Brings the lamps of the 3D room up to what the show gives out: for each picture, without making new objects. */
import { Color, Vector3 } from 'three';
import { clamp } from '../../../../shared/clamp';
import type { HeadState } from '../../../facades/lights';
import { beamDir, turn } from '../../fixtures/beams';
import { radians } from '../../fixtures/rounding';
import { type Beam, type FixtureParts, RAYS } from './room-fixtures';
import { roomHit, roomHitS } from './room-hit';
import type { RoomFixture, RoomFrame } from './room-messages';
import type { Surface } from './room-shell';

/** What has no state yet is dark and points straight ahead. */
const DARK = { dim: 0, r: 0, g: 0, b: 0, pan: 0.5, tilt: 0.5, strobe: 0 };
type Head = Pick<HeadState, keyof typeof DARK>;

const WHITE = new Color(1, 1, 1);
const WARM = new Color(1, 0.85, 0.6);
const DOWN = new Vector3(0, -1, 0);
const PAINT = { selected: 0x8fa3d8, off: 0x171b26, plain: 0x2a3146 };
/** Less light than this isn't seen. */
const LEAST_LIGHT = 0.02;
const LEAST_FOG = 0.002;
/** How many metres a machine at a wall or on the floor blows its cloud into the room. */
const BLOWN = 0.9;
/** How far light spots lie off their surface, in metres, against flickering; and how long slanting beams make them. */
const OFF_SURFACE = 0.008;
const FLATTEST = 0.35;

const color = new Color();
const way = new Vector3();
const start = new Vector3();
/** The light of all beams together, and how many shine. */
const sum = { light: new Color(), beams: 0 };

/** How much of its full light a beam gives at a time in milliseconds. */
export function levelOf(
  { off, bright }: Pick<RoomFixture, 'off' | 'bright'>,
  { dim, strobe }: Pick<Head, 'dim' | 'strobe'>,
  { blackout, master, time }: Pick<RoomFrame, 'blackout' | 'master' | 'time'>,
): number {
  if (off || blackout) return 0;
  if (strobe > 0 && Math.floor((time * (6 + 16 * strobe)) / 1000) % 2 === 1) return 0;
  return dim * bright * master;
}

/** The colour that a room takes on from the sum of its beams' light. */
export function tintOf(light: Color, beams: number): Color {
  const share = 1 / Math.max(3, 0.8 * beams);
  const part = (value: number) => Math.min(1, value * share);
  return light.setRGB(part(light.r), part(light.g), part(light.b));
}

/** Where a beam goes in the room. What can't move slants towards the dance floor. */
function aim(fixture: RoomFixture, { pan, tilt }: Head, { room }: RoomFrame): void {
  const { k, pos, mount, rot } = fixture;
  if (k === 'mh') way.set(...beamDir(fixture, pan, tilt));
  else {
    const [x, z] = turn(-0.35 * pos.x, Math.max(0.6, 0.3 * room.d), radians(rot));
    way.set(x, mount === 'floor' ? 1.2 : -pos.z, z);
  }
  way.normalize();
}

function placeSpot({ spot, spread }: Beam, level: number, { room }: RoomFrame): number {
  const [distance, surface] = roomHitS(start.x, start.y, start.z, way, room);
  spot.visible = surface !== null && surface !== 'z+';
  if (!spot.visible) return distance;
  const radius = clamp(distance * spread, 0.12, 2.4);
  const stretched = (across: number) => radius / Math.max(FLATTEST, Math.abs(across));
  spot.position.copy(way).multiplyScalar(distance).add(start);
  if (surface === 'floor' || surface === 'ceil') {
    const isFloor = surface === 'floor';
    spot.position.y = isFloor ? OFF_SURFACE : room.h - OFF_SURFACE;
    spot.rotation.set(isFloor ? -Math.PI / 2 : Math.PI / 2, isFloor ? Math.atan2(way.x, way.z) : 0, 0, 'YXZ');
    spot.scale.set(radius, stretched(way.y), 1);
  } else if (surface === 'z-') {
    spot.position.z = -room.d / 2 + OFF_SURFACE;
    spot.rotation.set(0, 0, 0);
    spot.scale.set(stretched(way.z), radius, 1);
  } else {
    const side = surface === 'x+' ? 1 : -1;
    spot.position.x = side * (room.w / 2 - OFF_SURFACE);
    spot.rotation.set(0, (-side * Math.PI) / 2, 0);
    spot.scale.set(stretched(way.x), radius, 1);
  }
  spot.material.color.copy(color);
  spot.material.opacity = 0.18 + 0.7 * level;
  return distance;
}

function shine(beam: Beam, fixture: RoomFixture, head: Head, frame: RoomFrame): void {
  const { pivot, cone, lens, glow, spot, aside } = beam;
  const { k, pos, rot } = fixture;
  const level = levelOf(fixture, head, frame);
  if (k === 'blinder') color.copy(WARM);
  else if (k === 'dimmer' || k === 'strobe') color.copy(WHITE);
  else color.setRGB(head.r, head.g, head.b);
  aim(fixture, head, frame);
  const [x, z] = turn(aside, 0, radians(rot));
  pivot.position.set(x, 0, z);
  pivot.quaternion.setFromUnitVectors(DOWN, way);
  const isLit = level > LEAST_LIGHT;
  cone.visible = glow.visible = isLit;
  lens.color.setRGB(0.05 + color.r * level, 0.05 + color.g * level, 0.05 + color.b * level);
  if (!isLit) {
    spot.visible = false;
    return;
  }
  glow.material.color.copy(color);
  glow.material.opacity = Math.min(1, 0.25 + level);
  glow.scale.setScalar(0.25 + 0.55 * level);
  start.set(pos.x + x, pos.z, pos.y + z);
  const distance = placeSpot(beam, level, frame);
  const { uniforms } = cone.material;
  const set = (name: string, value: number) => {
    const uniform = uniforms[name];
    if (uniform) uniform.value = value;
  };
  uniforms['color']?.value.copy(color);
  // The beams of a bar lie within one another.
  set('op', (0.15 + 0.8 * level) * (k === 'mh' ? 1 : 0.7 / Math.sqrt(fixture.count)));
  set('time', frame.time / 1000);
  set('haze', frame.haze ? 1 : 0);
  // As far as the longer side of a slanting beam reaches; the room cuts it off.
  set('reach', distance * 1.25 + 0.2);
  sum.light.r += color.r * level;
  sum.light.g += color.g * level;
  sum.light.b += color.b * level;
  sum.beams++;
}

/** A cloud swells while its machine works, and fades: by a twentieth of the way 30 times a second. */
function puff(cloud: NonNullable<FixtureParts['cloud']>, fixture: RoomFixture, frame: RoomFrame): void {
  const { off, heads, pos } = fixture;
  const { time, room } = frame;
  const isOn = !off && (heads[0]?.fog ?? 0) > 0;
  const share = 1 - 0.95 ** ((time - cloud.time) * 0.03);
  cloud.time = time;
  cloud.density += ((isOn ? 0.28 : 0) - cloud.density) * share;
  cloud.group.visible = cloud.density > LEAST_FOG;
  cloud.group.scale.setScalar(1 + 4 * cloud.density);
  const inwards = (at: number, size: number) => clamp(at, BLOWN - size / 2, size / 2 - BLOWN) - at;
  cloud.group.position.set(inwards(pos.x, room.w), Math.max(0, BLOWN - pos.z), inwards(pos.y, room.d));
  const { op } = cloud.fog.uniforms;
  if (op) op.value = cloud.density;
}

function spreadFan(fan: NonNullable<FixtureParts['fan']>, fixture: RoomFixture, frame: RoomFrame): void {
  const { pos, rot, off, heads } = fixture;
  const { room, time } = frame;
  const [head] = heads;
  fan.visible = Boolean(head?.lon) && !frame.blackout && !off;
  if (!head || !fan.visible) return;
  const { lzoom = 0.5, lrot, lpat = 0, lx = 0.5, ly = 0.5 } = head;
  const turned = 2 * Math.PI * lrot + 0.0006 * time;
  const isWavy = Math.floor(4 * lpat) % 2 === 1;
  const points = fan.geometry.getAttribute('position');
  for (let ray = 0; ray < RAYS; ray++) {
    const angle = (ray / (RAYS - 1) - 0.5) * (0.25 + 0.9 * lzoom);
    const wave = isWavy ? 0.25 * Math.sin(6 * angle + 0.004 * time) : 0;
    const [across, up] = turn(Math.sin(angle), wave, turned);
    const [x, z] = turn(across + 0.3 * (lx - 0.5), Math.cos(angle), radians(rot));
    way.set(x, up + 0.3 * (ly - 0.5), z).normalize();
    way.multiplyScalar(Math.min(1.2 * Math.max(room.w, room.d), roomHit(pos.x, pos.z, pos.y, way, room)));
    points.setXYZ(2 * ray + 1, way.x, way.y, way.z);
  }
  points.needsUpdate = true;
  fan.material.color.setRGB(Math.max(0.1, head.r), Math.max(0.1, head.g), Math.max(0.1, head.b));
}

/** Answers the colour that the room takes on. */
export function lightUp(
  objects: ReadonlyMap<string, FixtureParts>,
  surfaces: readonly Surface[],
  frame: RoomFrame,
): Color {
  sum.light.setRGB(0, 0, 0);
  sum.beams = 0;
  for (const fixture of frame.fixtures) {
    const parts = objects.get(fixture.id);
    if (!parts) continue;
    const { pos, rot, off, heads } = fixture;
    parts.group.position.set(pos.x, pos.z, pos.y);
    parts.body.rotation.y = -radians(rot);
    parts.paint.color.set(fixture.id === frame.selected ? PAINT.selected : off ? PAINT.off : PAINT.plain);
    parts.beams.forEach((beam, index) => {
      shine(beam, fixture, heads[Math.min(index, heads.length - 1)] ?? DARK, frame);
    });
    if (parts.cloud) puff(parts.cloud, fixture, frame);
    if (parts.fan) spreadFan(parts.fan, fixture, frame);
  }
  const tint = tintOf(sum.light, sum.beams);
  for (const { material, base, factor } of surfaces) {
    material.color.setRGB(base.r + tint.r * factor, base.g + tint.g * factor, base.b + tint.b * factor);
  }
  return tint;
}
