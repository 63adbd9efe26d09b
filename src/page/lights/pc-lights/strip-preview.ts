/** The strip of light as a picture. */
import type { PcLights } from '../../facades/lights';
import { POINTS } from './light-strip';

const RADIUS = 5;
const [SIDE, TOP] = [2, 3];
const colors = new Uint8Array(3 * POINTS);

export function drawStrip(canvas: HTMLCanvasElement, sample: PcLights['sample']): void {
  const pen = canvas.getContext('2d');
  if (!pen) return;
  const { width, height } = canvas;
  const step = width / POINTS;
  sample(POINTS, colors);
  pen.clearRect(0, 0, width, height);
  for (let point = 0; point < POINTS; point++) {
    pen.fillStyle = `rgb(${colors.subarray(3 * point, 3 * point + 3).join(' ')})`;
    pen.beginPath();
    pen.roundRect(point * step + SIDE, TOP, step - 2 * SIDE, height - 2 * TOP, RADIUS);
    pen.fill();
  }
}
