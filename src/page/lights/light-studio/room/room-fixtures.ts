/** Fixtures as they stand in the 3D room: their bodies, and everything that can shine. */
import {
  AdditiveBlending,
  BoxGeometry,
  BufferAttribute,
  BufferGeometry,
  CircleGeometry,
  CylinderGeometry,
  Group,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  Plane,
  PlaneGeometry,
  type ShaderMaterial,
  SphereGeometry,
  Sprite,
  SpriteMaterial,
  type Texture,
  Vector3,
} from 'three';
import { bodyWidth } from '../../fixtures/heads';
import { beamMaterial, beamShape } from './beam-material';
import { fogMaterial } from './fog-material';
import { addedLight } from './room-blending';
import type { RoomFixture, RoomSize } from './room-messages';

export interface Beam {
  /** Turns with the beam, which goes down from it. */
  pivot: Group;
  cone: Mesh<BufferGeometry, ShaderMaterial>;
  lens: MeshBasicMaterial;
  glow: Sprite;
  /** The light where the beam ends; it lies in the room, not in the fixture. */
  spot: Mesh<PlaneGeometry, MeshBasicMaterial>;
  /** Where it begins on the line of the fixture's heads, and by how much it widens with each metre. */
  aside: number;
  spread: number;
}

export interface FixtureParts {
  group: Group;
  /** What turns with the whole fixture. */
  body: Group;
  paint: MeshLambertMaterial;
  beams: Beam[];
  /** Of fog: how dense it is, and when it was last seen, in milliseconds. */
  cloud?: { group: Group; fog: ShaderMaterial; density: number; time: number };
  fan?: LineSegments<BufferGeometry, LineBasicMaterial>;
  /** Is hit by a click, and never seen. */
  target: Mesh;
}

export const RAYS = 12;
const MOST_BEAMS = 8;
const HEAD_PAINT = new MeshLambertMaterial({ color: 0x1c2233 });
/** Where the puffs of a fog cloud hang, in relation to its size. */
const PUFFS = [
  [0, 0, 0, 1.8],
  [0.5, 0.12, 0.2, 1.2],
  [-0.45, 0.2, -0.15, 1.3],
  [0.1, 0.42, -0.3, 1.1],
  [-0.1, 0.1, 0.5, 1.2],
] as const;

export function beamCount({ k, count }: Pick<RoomFixture, 'k' | 'count'>): number {
  if (k === 'fog' || k === 'laser') return 0;
  return k === 'mh' || k === 'bar' ? count : Math.min(count, MOST_BEAMS);
}

function box(
  width: number,
  height: number,
  depth: number,
  x: number,
  y: number,
  paint: MeshLambertMaterial,
): Mesh {
  const mesh = new Mesh(new BoxGeometry(width, height, depth), paint);
  mesh.position.set(x, y, 0);
  return mesh;
}

function bodyOf(fixture: RoomFixture, paint: MeshLambertMaterial): Mesh[] {
  const { k, count, mount } = fixture;
  const width = bodyWidth(fixture, count);
  const up = mount === 'floor' ? -1 : 1;
  if (k === 'fog') return [box(width, 0.22, 0.28, 0, 0, paint)];
  if (k !== 'mh') return [box(width, 0.1, 0.16, 0, 0.07 * up, paint)];
  const base = box(width, 0.09, 0.26, 0, 0.1 * up, paint);
  if (count > 1) return [base];
  return [base, ...[-0.13, 0.13].map((x) => box(0.035, 0.16, 0.08, x, 0.02 * up, paint))];
}

const SPREADS: Partial<Record<RoomFixture['k'], number>> = {
  mh: 0.055,
  bar: 0.16,
  strobe: 0.55,
  blinder: 0.55,
};

/** The radii of a head's two ends, its length, and the radius of its lens. */
function headSize({
  k,
  count,
}: RoomFixture): readonly [top: number, bottom: number, length: number, lens: number] {
  if (k !== 'mh') return [0.08, 0.09, 0.12, 0.07];
  return count > 1 ? [0.07, 0.08, 0.14, 0.06] : [0.1, 0.12, 0.22, 0.085];
}

/** Makes fixtures that share what looks the same. */
export function fixtureBuilder(
  room: RoomSize,
  soft: Texture,
  obstacles: Texture,
): (fixture: RoomFixture) => FixtureParts {
  const tube = beamShape();
  const square = new PlaneGeometry(2, 2);
  const ball = new SphereGeometry(0.3, 8, 6);
  const unseen = new MeshBasicMaterial({ visible: false });
  // Light spots end with the surface that they lie on.
  const clippingPlanes = [
    new Plane(new Vector3(1, 0, 0), room.w / 2),
    new Plane(new Vector3(-1, 0, 0), room.w / 2),
    new Plane(new Vector3(0, 1, 0), 0),
    new Plane(new Vector3(0, -1, 0), room.h),
    new Plane(new Vector3(0, 0, 1), room.d / 2),
    new Plane(new Vector3(0, 0, -1), room.d / 2),
  ];
  const softGlow = { map: soft, blending: AdditiveBlending, depthWrite: false, transparent: true };
  const puffShape = new PlaneGeometry();

  function buildBeam(fixture: RoomFixture, index: number, count: number): Beam {
    const { k } = fixture;
    const [top, bottom, length, lensRadius] = headSize(fixture);
    const spread = SPREADS[k] ?? 0.24;
    const pivot = new Group();
    const cone = new Mesh<BufferGeometry, ShaderMaterial>(
      tube,
      beamMaterial(lensRadius * 0.8, spread, room, obstacles),
    );
    cone.frustumCulled = false;
    const head = new Mesh(new CylinderGeometry(top, bottom, length, 18), HEAD_PAINT);
    head.position.y = -0.05;
    const lens = new MeshBasicMaterial();
    const disc = new Mesh(new CircleGeometry(lensRadius, 20), lens);
    disc.position.y = -0.05 - length / 2 - 0.004;
    disc.rotation.x = Math.PI / 2;
    cone.position.y = disc.position.y;
    const glow = new Sprite(new SpriteMaterial({ ...softGlow, opacity: 0 }));
    glow.position.y = disc.position.y - 0.02;
    pivot.add(cone, head, disc, glow);
    const spot = new Mesh(square, new MeshBasicMaterial({ ...addedLight, map: soft, clippingPlanes }));
    spot.visible = false;
    const width = k === 'bar' ? 0.8 : 0.22 * (count - 1);
    const aside = count > 1 ? (index / (count - 1) - 0.5) * width : 0;
    return { pivot, cone, lens, glow, spot, aside, spread };
  }

  function buildCloud(): NonNullable<FixtureParts['cloud']> {
    const fog = fogMaterial(room);
    const group = new Group();
    for (const [x, y, z, size] of PUFFS) {
      const puff = new Mesh(puffShape, fog);
      puff.position.set(x, y, z);
      puff.scale.setScalar(size);
      group.add(puff);
    }
    return { group, fog, density: 0, time: 0 };
  }

  function buildFan(): LineSegments<BufferGeometry, LineBasicMaterial> {
    const points = new BufferAttribute(new Float32Array(RAYS * 6), 3);
    const fan = new LineSegments(
      new BufferGeometry().setAttribute('position', points),
      new LineBasicMaterial({
        color: 0x00ff00,
        transparent: true,
        opacity: 0.9,
        blending: AdditiveBlending,
        depthWrite: false,
      }),
    );
    fan.frustumCulled = false;
    fan.visible = false;
    return fan;
  }

  return (fixture) => {
    const paint = new MeshLambertMaterial();
    const group = new Group();
    const body = new Group().add(...bodyOf(fixture, paint));
    const target = new Mesh(ball, unseen);
    target.userData['id'] = fixture.id;
    const count = beamCount(fixture);
    const beams = Array.from({ length: count }, (_, index) => buildBeam(fixture, index, count));
    const parts: FixtureParts = { group, body, paint, beams, target };
    if (fixture.k === 'fog') parts.cloud = buildCloud();
    if (fixture.k === 'laser') parts.fan = buildFan();
    group.add(body, target, ...beams.map(({ pivot }) => pivot));
    if (parts.cloud) group.add(parts.cloud.group);
    if (parts.fan) group.add(parts.fan);
    return parts;
  };
}

/** Gives back what the graphics card holds of a scene; textures are shared and stay. */
export function release(scene: Object3D): void {
  scene.traverse((object) => {
    const { geometry, material } = object as Partial<Mesh>;
    geometry?.dispose();
    for (const one of [material ?? []].flat()) one.dispose();
  });
}
