/** The room itself: floor, walls, edges and the DJ's desk. The front is open, for the audience looks in from there. */
import {
  AdditiveBlending,
  BoxGeometry,
  BufferGeometry,
  Color,
  EdgesGeometry,
  Float32BufferAttribute,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  type Scene,
  type Texture,
} from 'three';
import type { RoomSize } from './room-messages';
import { markObstacle } from './room-obstacles';

/** What takes on the colour of the light in the room. */
export interface Surface {
  material: MeshBasicMaterial;
  base: Color;
  factor: number;
}

const FLOOR = { base: new Color(0.043, 0.055, 0.082), factor: 0.16 };
const BACK = { base: new Color(0.035, 0.047, 0.075), factor: 0.1 };
const SIDE = { base: new Color(0.031, 0.039, 0.067), factor: 0.07 };

export function buildShell(scene: Scene, { w, d, h }: RoomSize, pool: Texture): Surface[] {
  const plane = (width: number, height: number, look: Omit<Surface, 'material'>) => {
    const material = new MeshBasicMaterial({ color: look.base, map: pool, dithering: true });
    const mesh = new Mesh(new PlaneGeometry(width, height), material);
    scene.add(mesh);
    return { mesh, surface: { ...look, material } };
  };
  const floor = plane(w, d, FLOOR);
  floor.mesh.rotation.x = -Math.PI / 2;
  const back = plane(w, h, BACK);
  back.mesh.position.set(0, h / 2, -d / 2);
  const left = plane(d, h, SIDE);
  left.mesh.position.set(-w / 2, h / 2, 0);
  left.mesh.rotation.y = Math.PI / 2;
  const right = plane(d, h, SIDE);
  right.mesh.position.set(w / 2, h / 2, 0);
  right.mesh.rotation.y = -Math.PI / 2;

  const lines = (geometry: BufferGeometry, color: number, opacity: number, height: number) => {
    const material = new LineBasicMaterial({ color, opacity, transparent: true, depthWrite: false });
    const mesh = new LineSegments(geometry, material);
    mesh.position.y = height;
    scene.add(mesh);
  };
  lines(gridOf(w, d), 0x2a3450, 0.45, 0.002);
  lines(new EdgesGeometry(new BoxGeometry(w, h, d)), 0x2c3a5e, 0.6, h / 2);
  addDesk(scene, w, d);
  return [floor, back, left, right].map(({ surface }) => surface);
}

/** Lines on the floor, about a metre apart. */
function gridOf(w: number, d: number): BufferGeometry {
  const points: number[] = [];
  const between = (length: number, add: (at: number) => void) => {
    const cells = Math.max(1, Math.round(length));
    for (let line = 1; line < cells; line++) add((line / cells - 0.5) * length);
  };
  between(w, (x) => points.push(x, 0, -d / 2, x, 0, d / 2));
  between(d, (z) => points.push(-w / 2, 0, z, w / 2, 0, z));
  return new BufferGeometry().setAttribute('position', new Float32BufferAttribute(points, 3));
}

function addDesk(scene: Scene, w: number, d: number): void {
  const desk = new Mesh(
    new BoxGeometry(Math.min(1.8, w * 0.4), 0.95, 0.6),
    new MeshLambertMaterial({ color: 0x161b2a }),
  );
  desk.position.set(0, 0.475, -d / 2 + 0.6);
  markObstacle(desk);
  const deck = new Mesh(
    new PlaneGeometry(Math.min(1.5, w * 0.33), 0.4),
    new MeshBasicMaterial({
      color: 0x2a7fb8,
      transparent: true,
      opacity: 0.55,
      blending: AdditiveBlending,
      depthWrite: false,
    }),
  );
  deck.rotation.x = -Math.PI / 2;
  deck.position.set(0, 0.952, -d / 2 + 0.6);
  scene.add(desk, deck);
}
