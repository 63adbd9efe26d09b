/** Where a beam ends in the room. Points and directions are across, up and towards the audience. */
import type { RoomSize } from './room-messages';

export type Surface = 'floor' | 'ceil' | 'x+' | 'x-' | 'z+' | 'z-';
export type RoomHit = readonly [distance: number, surface: Surface | null];
interface Direction {
  x: number;
  y: number;
  z: number;
}

/** In metres: where a beam that meets nothing ends, and where one ends that starts on the wall that it lights. */
const FARTHEST = 99;
const NEAREST = 0.05;
/** Slower than this, a beam runs along the surface. */
const ALONG = 0.001;

/** Distance and name of the first surface that a beam meets. */
export function roomHitS(
  px: number,
  py: number,
  pz: number,
  { x, y, z }: Direction,
  room: RoomSize,
): RoomHit {
  let distance = FARTHEST;
  let surface: Surface | null = null;
  const meet = (way: number, speed: number, name: Surface) => {
    if (Math.abs(speed) <= ALONG || way / speed >= distance) return;
    distance = way / speed;
    surface = name;
  };
  if (y < 0) meet(-py, y, 'floor');
  else meet(room.h - py, y, 'ceil');
  if (x > 0) meet(room.w / 2 - px, x, 'x+');
  else meet(-room.w / 2 - px, x, 'x-');
  if (z > 0) meet(room.d / 2 - pz, z, 'z+');
  else meet(-room.d / 2 - pz, z, 'z-');
  return [Math.max(NEAREST, distance), surface];
}

export const roomHit = (...beam: Parameters<typeof roomHitS>): number => roomHitS(...beam)[0];
