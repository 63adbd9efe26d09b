/** The room itself: floor, walls, edges and the DJ's desk. The front is open, for the audience looks in from there. */
import {
  AdditiveBlending,
  BoxGeometry,
  Color,
  EdgesGeometry,
  GridHelper,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  type Scene,
} from 'three';
import type { RoomSize } from './room-messages';

/** What takes on the colour of the light in the room. */
export interface Surface {
  material: MeshBasicMaterial;
  base: Color;
  factor: number;
}

const FLOOR = { base: new Color(0.043, 0.055, 0.082), factor: 0.16 };
const BACK = { base: new Color(0.035, 0.047, 0.075), factor: 0.1 };
const SIDE = { base: new Color(0.031, 0.039, 0.067), factor: 0.07 };

export function buildShell(scene: Scene, { w, d, h }: RoomSize): Surface[] {
  const plane = (width: number, height: number, look: Omit<Surface, 'material'>) => {
    const material = new MeshBasicMaterial({ color: look.base });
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

  const side = Math.max(w, d);
  const grid = new GridHelper(side, Math.round(side), 0x2a3450, 0x1a2236);
  grid.position.y = 0.002;
  Object.assign(grid.material, { transparent: true, opacity: 0.45, depthWrite: false });
  const edges = new LineSegments(
    new EdgesGeometry(new BoxGeometry(w, h, d)),
    new LineBasicMaterial({ color: 0x2c3a5e, transparent: true, opacity: 0.6 }),
  );
  edges.position.y = h / 2;
  scene.add(grid, edges);
  addDesk(scene, w, d);
  return [floor, back, left, right].map(({ surface }) => surface);
}

function addDesk(scene: Scene, w: number, d: number): void {
  const desk = new Mesh(
    new BoxGeometry(Math.min(1.8, w * 0.4), 0.95, 0.6),
    new MeshLambertMaterial({ color: 0x161b2a }),
  );
  desk.position.set(0, 0.475, -d / 2 + 0.6);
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
