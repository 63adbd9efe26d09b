/** People on the dance floor, who hop to the beat. */
import {
  type BufferGeometry,
  CapsuleGeometry,
  type Color,
  Mesh,
  MeshLambertMaterial,
  SphereGeometry,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import type { RoomFrame, RoomSize } from './room-messages';
import { markObstacle } from './room-obstacles';

export interface Place {
  x: number;
  /** Towards the audience. */
  depth: number;
  scale: number;
  /** How far out of step, and how high they hop. */
  phase: number;
  amplitude: number;
}

export interface Person extends Place {
  figure: Mesh<BufferGeometry, MeshLambertMaterial>;
}

/** In smaller rooms, in square metres, nobody dances. */
const LEAST_ROOM = 9;
const MOST_PEOPLE = 18;
/** How high people hop at each of the music's levels. */
const JUMPS = [0.08, 0.35, 1] as const;

/** The same room always gets the same crowd. */
export function placeCrowd({ w, d }: RoomSize): Place[] {
  if (w * d < LEAST_ROOM) return [];
  let seed = 7;
  const draw = () => {
    seed = (seed * 9301 + 49297) % 233280;
    return seed / 233280;
  };
  return Array.from({ length: Math.min(MOST_PEOPLE, Math.round(0.45 * w * d)) }, () => ({
    scale: 0.9 + 0.22 * draw(),
    x: (draw() - 0.5) * (w - 0.8),
    depth: -d / 2 + 1.7 + draw() * Math.max(0.5, d - 2.3),
    phase: 6.28 * draw(),
    amplitude: 0.03 + 0.05 * draw(),
  }));
}

/** Radius, length, place and slant of a limb in metres and radians. */
type Limb = readonly [radius: number, length: number, x: number, y: number, slant: number];

const BODY: readonly Limb[] = [
  [0.075, 0.62, -0.085, 0.39, -0.06],
  [0.075, 0.62, 0.085, 0.39, 0.06],
  [0.15, 0.3, 0, 0.98, 0],
  [0.05, 0.1, 0, 1.26, 0],
];
const LOWERED: Limb = [0.042, 0.46, 0.21, 0.94, 0.16];
const RAISED: Limb = [0.042, 0.46, 0.25, 1.46, -0.32];
const mirrored = ([radius, length, x, y, slant]: Limb): Limb => [radius, length, -x, y, -slant];

/** Some raise a hand, some both. */
const ARMS: readonly (readonly Limb[])[] = [
  [LOWERED, mirrored(LOWERED)],
  [RAISED, mirrored(LOWERED)],
  [RAISED, mirrored(RAISED)],
];

function figureWith(arms: readonly Limb[]): BufferGeometry {
  const limbs = [...BODY, ...arms].map(([radius, length, x, y, slant]) =>
    new CapsuleGeometry(radius, length, 3, 10).rotateZ(slant).translate(x, y, 0),
  );
  return mergeGeometries([...limbs, new SphereGeometry(0.11, 12, 9).translate(0, 1.43, 0)]);
}

export function buildCrowd(room: RoomSize): Person[] {
  const figures = ARMS.map(figureWith);
  return placeCrowd(room).map((place, index) => {
    const figure = new Mesh(figures[index % figures.length], new MeshLambertMaterial());
    figure.position.set(place.x, 0, place.depth);
    // Everybody looks about where the music comes from.
    figure.rotation.y = Math.sin(place.phase) * 0.5;
    figure.scale.setScalar(place.scale);
    markObstacle(figure);
    return { ...place, figure };
  });
}

/** How high somebody is above the floor, in metres. */
export function hop(
  { phase, amplitude }: Pick<Place, 'phase' | 'amplitude'>,
  music: RoomFrame['music'],
): number {
  if (!music.playing) return 0;
  const late = (music.phase + 0.02 * phase) % 1;
  return JUMPS[music.level] * amplitude * 4 * (1 - late) ** 2;
}

export function moveCrowd(crowd: readonly Person[], { music, crowd: shown }: RoomFrame, tint: Color): void {
  for (const person of crowd) {
    person.figure.visible = shown;
    person.figure.position.y = hop(person, music);
    person.figure.material.color.setRGB(0.015 + 0.18 * tint.r, 0.018 + 0.18 * tint.g, 0.026 + 0.18 * tint.b);
  }
}
