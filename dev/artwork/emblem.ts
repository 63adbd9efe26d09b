/** The program's sign as a lit object in a scene: a disc of dark glass with a K of sound bars. */
import { type Brush, type Color, css, mix, type Point } from './brush';

const CYAN: Color = [0, 217, 255];
const VIOLET: Color = [124, 108, 255];
const WHITE: Color = [255, 255, 255];

/** `bars` are the sign's own, on a disc of radius 50. */
export function paintEmblem(brush: Brush, bars: Path2D, at: Point, half: number): void {
  const { ctx } = brush;
  brush.glow(at, half * 5.5, [30, 110, 255], 0.55);
  brush.glow(at, half * 2.4, [60, 170, 255], 0.6);
  ctx.save();
  ctx.translate(at.x, at.y);
  ctx.scale(half / 50, half / 50);

  const glass = ctx.createRadialGradient(-14, -20, 4, 0, 0, 48);
  glass.addColorStop(0, 'rgb(26 40 78 / 0.94)');
  glass.addColorStop(1, 'rgb(5 8 20 / 0.96)');
  ctx.fillStyle = glass;
  ctx.beginPath();
  ctx.arc(0, 0, 47, 0, 7);
  ctx.fill();

  const light = (whiteness: number) => {
    const gradient = ctx.createLinearGradient(-34, -34, 34, 34);
    gradient.addColorStop(0, css(mix(CYAN, WHITE, whiteness)));
    gradient.addColorStop(1, css(mix(VIOLET, WHITE, whiteness)));
    return gradient;
  };
  const trace = (width: number, whiteness: number, ring: number) => {
    ctx.strokeStyle = light(whiteness);
    ctx.lineWidth = ring;
    ctx.beginPath();
    ctx.arc(0, 0, 47, 0, 7);
    ctx.stroke();
    ctx.lineWidth = width;
    ctx.lineCap = 'round';
    ctx.stroke(bars);
  };
  ctx.filter = `blur(${half * 0.09}px)`;
  trace(9, 0, 5);
  ctx.filter = `blur(${half * 0.03}px)`;
  trace(7.5, 0, 4);
  ctx.filter = 'none';
  trace(6.5, 0.32, 2.6);
  trace(2.2, 0.85, 0.9);

  // The sky on the glass
  ctx.globalCompositeOperation = 'screen';
  const sheen = ctx.createLinearGradient(0, -46, 0, 4);
  sheen.addColorStop(0, 'rgb(190 220 255 / 0.26)');
  sheen.addColorStop(1, 'rgb(190 220 255 / 0)');
  ctx.fillStyle = sheen;
  ctx.beginPath();
  ctx.ellipse(0, -21, 36, 23, 0, 0, 7);
  ctx.fill();
  ctx.restore();
}
