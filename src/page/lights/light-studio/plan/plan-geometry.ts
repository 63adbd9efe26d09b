/** How the floor plan lies on its canvas: the back wall above, in points of the layout. */
import { rig } from '../../light-show/show-rig';

const MARGIN = 60;

export interface PlanPoint {
  x: number;
  y: number;
}

export interface PlanGeometry {
  /** Points a metre. */
  sc: number;
  /** The middle of the room. */
  ox: number;
  oy: number;
}

export function topGeom({ clientWidth, clientHeight }: HTMLCanvasElement): PlanGeometry {
  const { w, d } = rig.settings.room;
  const fitting = Math.min((clientWidth - 2 * MARGIN) / w, (clientHeight - 2 * MARGIN) / d);
  return { sc: Math.max(1, fitting), ox: clientWidth / 2, oy: clientHeight / 2 };
}

/** Where the pointer is, in points of the canvas. */
export function canvasPoint(canvas: HTMLCanvasElement, { clientX, clientY }: MouseEvent): PlanPoint {
  const { left, top } = canvas.getBoundingClientRect();
  return { x: clientX - left, y: clientY - top };
}

/** Where the pointer is, in metres of the room. */
export function roomPoint(canvas: HTMLCanvasElement, event: MouseEvent): PlanPoint {
  const { x, y } = canvasPoint(canvas, event);
  const { sc, ox, oy } = topGeom(canvas);
  return { x: (x - ox) / sc, y: (y - oy) / sc };
}
