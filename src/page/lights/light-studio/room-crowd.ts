/** People on the dance floor, who hop to the beat. */
import { CapsuleGeometry, type Color, Group, Mesh, MeshLambertMaterial, SphereGeometry } from 'three';
import type { RoomFrame, RoomSize } from './room-messages';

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
  group: Group;
  material: MeshLambertMaterial;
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

export function buildCrowd(room: RoomSize): Person[] {
  const body = new CapsuleGeometry(0.17, 0.95, 6, 14);
  const head = new SphereGeometry(0.12, 14, 10);
  return placeCrowd(room).map((place) => {
    const material = new MeshLambertMaterial();
    const group = new Group();
    const torso = new Mesh(body, material);
    torso.position.y = 0.66;
    const skull = new Mesh(head, material);
    skull.position.y = 1.42;
    group.add(torso, skull);
    group.position.set(place.x, 0, place.depth);
    group.scale.setScalar(place.scale);
    return { ...place, group, material };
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
    person.group.visible = shown;
    person.group.position.y = hop(person, music);
    person.material.color.setRGB(0.015 + 0.18 * tint.r, 0.018 + 0.18 * tint.g, 0.026 + 0.18 * tint.b);
  }
}
