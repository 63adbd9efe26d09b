/** What a design draws with: the music of one frame, the cover in the middle, and colours that follow the settings. */
import type { Paint } from './visualizer-look';

export interface Scene {
  context: CanvasRenderingContext2D;
  width: number;
  height: number;
  /** Seconds since the page was loaded. */
  time: number;
  /** Time since the last frame in sixtieths of a second. */
  frames: number;
  /** 96 bands from the bass up, each from 0 to 1. */
  bands: readonly number[];
  bass: number;
  energy: number;
  intensity: number;
  /** How strongly a beat pushes right now; 0 while beat effects are off. */
  push: number;
  /** Fades from 1 after each beat. */
  beatGlow: number;
  /** A beat came with this frame. */
  isBeat: boolean;
  cover: Circle;
  paint: Paint;
}
export interface Circle {
  x: number;
  y: number;
  radius: number;
}
export type Design = (scene: Scene) => void;

/** A light that fades outwards; `color` gives its colour at an opacity. */
export function glow(
  context: CanvasRenderingContext2D,
  { x, y, radius }: Circle,
  color: (opacity: number) => string,
  opacity: number,
): void {
  const light = context.createRadialGradient(x, y, 0, x, y, radius);
  light.addColorStop(0, color(opacity));
  // Towards plain "transparent", which is black, it would darken what lies below.
  light.addColorStop(1, color(0));
  context.fillStyle = light;
  context.fillRect(x - radius, y - radius, radius * 2, radius * 2);
}

/** The light behind the cover that every design has; `index` of 90 chooses its colour. */
export function glowBehindCover(
  { context, cover, paint }: Scene,
  size: number,
  opacity: number,
  index = 0,
): void {
  const circle = { ...cover, radius: cover.radius * size };
  glow(context, circle, (share) => paint(index, 90, share), opacity);
}
