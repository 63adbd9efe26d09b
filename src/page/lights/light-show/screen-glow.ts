/** The window's rim glows with the lamps, for those who have none or sit in front of the screen. */
import './screen-glow.css';
import { paletteOf } from '../light-core/palettes';
import { rig } from './show-rig';

/** The edge of a pixel of the glow, in the window's pixels. */
const CELL = 10;

let rim: HTMLCanvasElement | undefined;

/** The sum of what the lamps show, and the brightest of them; undefined without lamps. */
function lampGlow() {
  const sum = { r: 0, g: 0, b: 0, dim: 0 };
  let lamps = 0;
  for (const { id, k, off } of rig.settings.fixtures) {
    if (off || k === 'fog' || k === 'laser') continue;
    for (const { dim, r, g, b } of rig.heads.get(id) ?? []) {
      lamps++;
      sum.r += r * dim;
      sum.g += g * dim;
      sum.b += b * dim;
      sum.dim = Math.max(sum.dim, dim);
    }
  }
  return lamps > 0 ? sum : undefined;
}

/** Without lamps the bars take turns with the palette's colours, and the beat pulses. */
function beatGlow() {
  const { playing, beatNo, phase } = rig.music;
  const colors = paletteOf(rig);
  const [r, g, b] = colors.at(Math.floor(beatNo / 4) % colors.length) ?? [0, 0, 0];
  const dim = playing ? 0.4 + 0.6 * (1 - phase) ** 1.6 : 0.3;
  return { r, g, b, dim };
}

/**
 * Fills the picture, which is stretched over the window: drawing shadows of that size again and again would cost several
 * times as much.
 */
function paint(rim: HTMLCanvasElement, color: readonly number[], reach: number): void {
  const width = Math.ceil(window.innerWidth / CELL);
  const height = Math.ceil(window.innerHeight / CELL);
  if (rim.width !== width || rim.height !== height) Object.assign(rim, { width, height });
  const picture = new ImageData(width, height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const distance = Math.min(x, y, width - 1 - x, height - 1 - y) * CELL;
      const strength = 0.65 * Math.max(0, 1 - distance / reach) ** 2;
      if (strength > 0) picture.data.set([...color, strength * 255], (y * width + x) * 4);
    }
  }
  rim.getContext('2d')?.putImageData(picture, 0, 0);
}

export function drawGlow(): void {
  const { on, show, glow } = rig.settings;
  const isStudioOpen = document.body.classList.contains('li-open');
  if (!on || !show || !glow || rig.manual.blackout || isStudioOpen) {
    rim?.remove();
    rim = undefined;
    return;
  }
  if (!rim) {
    rim = document.createElement('canvas');
    rim.id = 'liGlow';
    document.body.append(rim);
  }
  const { r, g, b, dim } = lampGlow() ?? beatGlow();
  const full = 255 / Math.max(r, g, b, 0.001);
  paint(
    rim,
    [r, g, b].map((value) => value * full),
    42 + 78 * dim,
  );
  rim.style.opacity = (0.12 + 0.5 * dim).toFixed(2);
}
