/**
 * Moves the cover with the beat and knows where it is. Its resting place is measured now and then; in between it
 * follows from the shake, so that no frame has to wait for the page's layout.
 */
import { byId } from '../../ui/markup/elements';
import type { Circle } from './scene';

const MEASURE_PACE = 300;
const STILL = { x: 0, y: 0, scale: 1 };

let rest: Circle | undefined;
let measuredAt = Number.NEGATIVE_INFINITY;
let shake = STILL;

export function measureSoon(): void {
  measuredAt = Number.NEGATIVE_INFINITY;
}

/** Call it at the start of a frame, while the layout is up to date. */
export function measureCover(now: number): void {
  if (now - measuredAt < MEASURE_PACE) return;
  measuredAt = now;
  const { left, top, width, height } = byId('fsArt').getBoundingClientRect();
  const player = byId('fsPlayer').getBoundingClientRect();
  rest = width
    ? {
        x: left + width / 2 - player.left - shake.x,
        y: top + height / 2 - player.top - shake.y,
        radius: width / 2 / shake.scale,
      }
    : undefined;
}

export function coverCircle(width: number, height: number): Circle {
  const { x, y, radius } = rest ?? { x: width / 2, y: height * 0.4, radius: 150 };
  return { x: x + shake.x, y: y + shake.y, radius: radius * shake.scale };
}

export interface Shake {
  x: number;
  y: number;
  angle: number;
  /** From 0 to 1 and a little more. */
  strength: number;
  /** Splits the cover's edges into two colours, starting from this hue. */
  splitHue?: number | undefined;
}

export function shakeCover({ x, y, angle, strength, splitHue }: Shake): void {
  const { style } = byId('fsArt');
  shake = { x, y, scale: 1 + 0.07 * strength };
  const tilt = Math.sin(angle) * strength * 2.2;
  style.transform = `translate(${x.toFixed(1)}px, ${y.toFixed(1)}px) rotate(${tilt.toFixed(2)}deg) scale(${shake.scale.toFixed(3)})`;
  const offset = (7 * strength).toFixed(1);
  const split = (side: string, hue: number) =>
    `drop-shadow(${side}${offset}px 0 hsl(${hue % 360} 100% 60% / 0.55))`;
  style.filter = splitHue === undefined ? '' : `${split('', splitHue)} ${split('-', splitHue + 180)}`;
}

export function restCover(): void {
  if (shake === STILL) return;
  shake = STILL;
  const { style } = byId('fsArt');
  style.transform = style.filter = '';
}
