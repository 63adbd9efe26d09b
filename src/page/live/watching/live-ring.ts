/** A ring of bars around a cover that moves with the sound, its left half the mirror of the right one. */
import { isSeen } from '../../core/seen';
import { accentColor } from '../on-air/on-air-parts';

const BARS = 72;
const HALF = BARS / 2;
const LOWEST_BIN = 2;
const USED_BINS = 70;

/** How high a bar stands, from 0 to 1; without a spectrum they wave softly. */
function levelOf(bar: number, spectrum: Uint8Array | undefined): number {
  if (!spectrum) return 0.15 + 0.1 * Math.sin(performance.now() / 400 + bar);
  const place = bar < HALF ? bar : BARS - bar;
  return (spectrum[Math.floor((place / HALF) * USED_BINS) + LOWEST_BIN] ?? 0) / 255;
}

function draw(context: CanvasRenderingContext2D, spectrum: Uint8Array | undefined): void {
  const { width, height } = context.canvas;
  context.clearRect(0, 0, width, height);
  context.strokeStyle = accentColor();
  context.lineWidth = 5;
  context.lineCap = 'round';
  for (let bar = 0; bar < BARS; bar++) {
    const level = levelOf(bar, spectrum);
    const angle = (bar / BARS) * 2 * Math.PI - Math.PI / 2;
    const [x, y] = [Math.cos(angle), Math.sin(angle)];
    const inner = 0.37 * width;
    const outer = inner + 6 + level * 0.11 * width;
    context.globalAlpha = 0.35 + 0.65 * level;
    context.beginPath();
    context.moveTo(width / 2 + x * inner, height / 2 + y * inner);
    context.lineTo(width / 2 + x * outer, height / 2 + y * outer);
    context.stroke();
  }
}

/** Draws with each frame until the signal, while the ring shows. */
export function startRing(
  canvas: HTMLCanvasElement,
  { spectrum, shows, closed }: { spectrum(): Uint8Array | undefined; shows(): boolean; closed: AbortSignal },
): void {
  const context = canvas.getContext('2d');
  if (!context) return;
  const frame = () => {
    if (closed.aborted) return;
    if (isSeen() && shows()) draw(context, spectrum());
    requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
}
