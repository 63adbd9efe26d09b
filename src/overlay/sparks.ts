/** Sparks that fly from the card's edges. */
import type { Rgb } from '../shared/overlay-design';
import { css } from './colors';
import { card } from './overlay-parts';
import { overlay } from './overlay-state';

const MOST = 260;
const GRAVITY = 120;
/** A spark's picture, and how far its light reaches in relation to its size. */
const PICTURE = 64;
const REACH = 4;

interface Spark {
  x: number;
  y: number;
  vx: number;
  vy: number;
  /** Falls from 1 to 0. */
  life: number;
  size: number;
  picture: HTMLCanvasElement;
}
let sparks: Spark[] = [];

/** Drawn once for all sparks of a burst: a blur for each in every frame would cost the stream dearly. */
function drawSpark(color: Rgb): HTMLCanvasElement {
  const picture = document.createElement('canvas');
  picture.width = picture.height = PICTURE;
  const drawing = picture.getContext('2d');
  if (!drawing) return picture;
  const middle = PICTURE / 2;
  const light = drawing.createRadialGradient(middle, middle, 0, middle, middle, middle);
  light.addColorStop(0, css(color));
  light.addColorStop(1 / REACH, css(color));
  light.addColorStop(1.3 / REACH, css(color, 0.4));
  light.addColorStop(0.6, css(color, 0.1));
  light.addColorStop(1, css(color, 0));
  drawing.fillStyle = light;
  drawing.fillRect(0, 0, PICTURE, PICTURE);
  return picture;
}

const isHeads = () => Math.random() < 0.5;

export function spawnBurst(count: number): void {
  const { particles } = overlay.design.fx;
  if (particles <= 0 || !overlay.isVisible) return;
  const { left, top, width, height } = card.getBoundingClientRect();
  if (width === 0) return;
  const pictures = [drawSpark(overlay.a1), drawSpark(overlay.a2)] as const;
  const end = Math.min(MOST, sparks.length + count);
  while (sparks.length < end) {
    const isAcross = isHeads();
    const x = (isAcross ? Math.random() : Number(isHeads())) * width;
    const y = (isAcross ? Number(isHeads()) : Math.random()) * height;
    const direction = Math.atan2(y - height / 2, x - width / 2) + (Math.random() - 0.5) * 0.9;
    const speed = 60 + Math.random() * 220 * (0.5 + particles);
    sparks.push({
      x: left + x,
      y: top + y,
      vx: Math.cos(direction) * speed,
      vy: Math.sin(direction) * speed - 30,
      life: 1,
      size: 1.5 + Math.random() * 3.5,
      picture: pictures[isHeads() ? 0 : 1],
    });
  }
}

/** Says whether there was anything to draw. */
export function drawSparks(drawing: CanvasRenderingContext2D, seconds: number, frames: number): boolean {
  for (const spark of sparks) {
    spark.life -= 0.9 * seconds;
    spark.vy += GRAVITY * seconds;
    spark.x += spark.vx * seconds;
    spark.y += spark.vy * seconds;
    spark.vx *= 0.97 ** frames;
  }
  sparks = sparks.filter(({ life }) => life > 0);
  if (!overlay.isVisible) return false;
  for (const { x, y, life, size, picture } of sparks) {
    const reach = size * (0.5 + 0.5 * life) * REACH;
    drawing.globalAlpha = life;
    drawing.drawImage(picture, x - reach, y - reach, reach * 2, reach * 2);
  }
  drawing.globalAlpha = 1;
  return sparks.length > 0;
}
