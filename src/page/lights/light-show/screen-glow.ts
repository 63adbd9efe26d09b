/** The window's rim glows with the lamps, for those who have none or sit in front of the screen. */
import './screen-glow.css';
import { assign } from '../../../shared/assign';
import { scaled } from '../light-core/light-colors';
import { paletteOf } from '../light-core/palettes';
import { FlashWatch, levelsOfColor } from '../light-core/stage/eye-care';
import { rig } from './show-rig';

/** The edge of a pixel of the glow, in the window's pixels. */
const CELL = 10;

let rim: HTMLCanvasElement | undefined;

/** The brightest part of the colour is 255 already; how strongly it shows says the opacity. */
interface Glow {
  color: readonly [red: number, green: number, blue: number];
  dim: number;
  opacity: number;
}

const NO_GLOW: Glow = { color: [0, 0, 0], dim: 0, opacity: 0 };
const eyes = new FlashWatch();
let shown = NO_GLOW;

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
  if (rim.width !== width || rim.height !== height) assign(rim, { width, height });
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

function currentGlow(): Glow {
  const { r, g, b, dim } = lampGlow() ?? beatGlow();
  const full = 255 / Math.max(r, g, b, 0.001);
  return { color: scaled([r, g, b], full), dim, opacity: 0.12 + 0.5 * dim };
}

/** Each lamp flashes rarely enough, but all of them together may not. */
function spareEyes(wanted: Glow): Glow {
  const now = performance.now() / 1000;
  const levelsIn = ({ color, opacity }: Glow) => levelsOfColor(...scaled(color, opacity / 255));
  const isAllowed = eyes.allows(levelsIn(wanted), now) || rig.settings.strobe;
  const { color, dim, opacity } = shown;
  const glow = isAllowed
    ? wanted
    : { color, dim: Math.min(dim, wanted.dim), opacity: Math.min(opacity, wanted.opacity) };
  eyes.follow(levelsIn(glow), now);
  return glow;
}

export function drawGlow(): void {
  const { on, show, glow } = rig.settings;
  const isLightStudioOpen = document.body.classList.contains('li-open');
  const isWanted = on && show && glow && !rig.manual.blackout && !isLightStudioOpen;
  shown = spareEyes(isWanted ? currentGlow() : NO_GLOW);
  if (shown.opacity === 0) {
    rim?.remove();
    rim = undefined;
    return;
  }
  if (!rim) {
    rim = document.createElement('canvas');
    rim.id = 'liGlow';
    document.body.append(rim);
  }
  paint(rim, shown.color, 42 + 78 * shown.dim);
  rim.style.opacity = shown.opacity.toFixed(2);
}
