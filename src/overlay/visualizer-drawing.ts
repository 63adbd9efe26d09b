/** Draws the music into a rectangle, in the design's style. Each drawing is one path, whose light is blurred at once. */
import { clamp } from '../shared/clamp';
import type { Rgb } from '../shared/overlay-design';
import type { OverlayDesign } from '../shared/stream-overlay';
import { blend, css, hsl } from './colors';
import { music, rainbowSpeed } from './music-levels';
import { overlay } from './overlay-state';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}
type Drawing = CanvasRenderingContext2D;
type Style = OverlayDesign['viz']['style'];

/** The light's pixels are so many times larger, and reach so far around the rectangle. */
const COARSENESS = 4;
const MARGIN = 32;
/** Colours along a rainbow, which a gradient of two would miss. */
const RAINBOW_STOPS = 8;

/** The music's bands as so many values. */
function bands(count: number): number[] {
  const { smoothed, bandCount } = music;
  return Array.from({ length: count }, (_, i) => {
    const place = (i / count) * bandCount;
    const band = Math.floor(place);
    const share = place - band;
    const next = Math.min(bandCount - 1, band + 1);
    return (smoothed[band] ?? 0) * (1 - share) + (smoothed[next] ?? 0) * share;
  });
}

const isRainbow = () => overlay.design.theme.colorMode === 'rainbow';

/** Of bar i of n. */
function barColor(i: number, n: number): Rgb {
  if (isRainbow()) return hsl(music.hue * rainbowSpeed() + (i / n) * 300, 0.95, 0.6);
  return blend(overlay.a1, overlay.a2, n > 1 ? i / (n - 1) : 0);
}

/** Gives a gradient the colours from the first of n bars to the last, by places from 0 to 1. */
function addColors(gradient: CanvasGradient, n: number, placeOf = (share: number) => share): CanvasGradient {
  const stops = isRainbow() ? RAINBOW_STOPS : 2;
  for (let stop = 0; stop < stops; stop++) {
    const share = stop / (stops - 1);
    gradient.addColorStop(placeOf(share), css(barColor(share * (n - 1), n)));
  }
  return gradient;
}

/** A drawing, ready to be painted; with a width it is a line. */
interface Shape {
  path: Path2D;
  colors: CanvasGradient;
  line?: number;
  /** How far it may reach out of its rectangle. */
  reach: number;
}

function roundRect(path: Path2D, x: number, y: number, width: number, height: number, r: number): void {
  path.roundRect(x, y, width, height, Math.min(r, height / 2));
}

function barsIn(
  { x, y, width, height }: Area,
  drawing: Drawing,
  style: Style,
  n: number,
  full: number,
): Shape {
  const path = new Path2D();
  const values = bands(n);
  const gap = Math.max(1.5, (0.28 * width) / n);
  const bar = width / n - gap;
  const bottom = y + height;
  const segment = Math.max(3, full / 14);
  for (let i = 0; i < n; i++) {
    const left = x + i * (bar + gap) + gap / 2;
    // The lowest bands stand in a mirror's middle.
    const band = style === 'mirror' ? Math.min(n - 1, Math.round(Math.abs(i - (n - 1) / 2) * 2)) : i;
    const tall = Math.max(2, (values[band] ?? 0) * full);
    if (style === 'led') {
      for (let j = 0; j < Math.floor(tall / segment); j++) {
        path.rect(left, bottom - (j + 1) * segment + 1, bar, segment - 2);
      }
    } else {
      const top = style === 'mirror' ? y + (height - tall) / 2 : bottom - tall;
      roundRect(path, left, top, bar, tall, Math.min(bar / 2, 4));
    }
  }
  const half = width / n / 2;
  const colors = addColors(drawing.createLinearGradient(x + half, 0, x + width - half, 0), n);
  return { path, colors, reach: full - height };
}

function curveIn(
  { x, y, width, height }: Area,
  drawing: Drawing,
  style: Style,
  n: number,
  full: number,
): Shape {
  const path = new Path2D();
  const bottom = y + height;
  const points = bands(n).map((value, i) => ({
    x: x + (i / (n - 1)) * width,
    y: bottom - Math.max(1, value * full),
  }));
  for (const [i, point] of points.entries()) {
    const former = points[i - 1];
    if (!former) path.moveTo(point.x, point.y);
    else path.quadraticCurveTo(former.x, former.y, (former.x + point.x) / 2, (former.y + point.y) / 2);
  }
  path.lineTo(x + width, points.at(-1)?.y ?? bottom);
  const across = addColors(drawing.createLinearGradient(x, 0, x + width, 0), 2);
  const reach = full - height;
  if (style === 'line') return { path, colors: across, line: 3, reach };
  path.lineTo(x + width, bottom);
  path.lineTo(x, bottom);
  if (isRainbow()) return { path, colors: across, reach };
  const down = drawing.createLinearGradient(0, bottom - full, 0, bottom);
  down.addColorStop(0, css(barColor(0, 2), 0.95));
  down.addColorStop(1, css(barColor(1, 2), 0.1));
  return { path, colors: down, reach };
}

/** Around the cover, which the rectangle holds; both halves are alike. */
function raysAround({ x, y, width, height }: Area, drawing: Drawing, n: number, tallness: number): Shape {
  const path = new Path2D();
  const middle = { x: x + width / 2, y: y + height / 2 };
  const inner = Math.max(width, height) / 2 + 4;
  const length = Math.max(30, 0.9 * inner) * tallness;
  const rays = Math.max(24, 2 * n);
  const values = bands(rays / 2);
  for (let i = 0; i < rays; i++) {
    const value = values[i < rays / 2 ? i : rays - 1 - i] ?? 0;
    const angle = (i / rays) * 2 * Math.PI - Math.PI / 2;
    const outer = inner + 3 + value * length;
    path.moveTo(middle.x + Math.cos(angle) * inner, middle.y + Math.sin(angle) * inner);
    path.lineTo(middle.x + Math.cos(angle) * outer, middle.y + Math.sin(angle) * outer);
  }
  const colors = drawing.createConicGradient(-Math.PI / 2, middle.x, middle.y);
  addColors(colors, rays / 2, (share) => share / 2);
  addColors(colors, rays / 2, (share) => 1 - share / 2);
  return { path, colors, line: Math.max(2, (0.55 * 2 * Math.PI * inner) / rays), reach: length };
}

function paint(drawing: Drawing, { path, colors, line }: Shape): void {
  drawing.fillStyle = drawing.strokeStyle = colors;
  drawing.lineCap = drawing.lineJoin = 'round';
  drawing.lineWidth = line ?? 0;
  if (line) drawing.stroke(path);
  else drawing.fill(path);
}

const lightCanvas = document.createElement('canvas');

/** The light around a shape. It is soft anyway, so a small picture does, which takes a fraction of the time to blur. */
function paintLight(drawing: Drawing, shape: Shape, { x, y, width, height }: Area): void {
  const light = lightCanvas.getContext('2d');
  if (!light) return;
  const blur = 14 + 18 * music.kick;
  const margin = MARGIN + Math.max(0, shape.reach);
  const box = { x: x - margin, y: y - margin, width: width + 2 * margin, height: height + 2 * margin };
  // Setting the size wipes it, too.
  lightCanvas.width = Math.ceil(box.width / COARSENESS);
  lightCanvas.height = Math.ceil(box.height / COARSENESS);
  light.shadowColor = css(barColor(0, 1), 0.9);
  light.shadowBlur = blur / COARSENESS;
  // The shape itself lies beside the picture, and only its light falls in.
  light.shadowOffsetX = lightCanvas.width;
  light.scale(1 / COARSENESS, 1 / COARSENESS);
  light.translate(-box.x - lightCanvas.width * COARSENESS, -box.y);
  paint(light, shape);
  drawing.drawImage(
    lightCanvas,
    box.x,
    box.y,
    lightCanvas.width * COARSENESS,
    lightCanvas.height * COARSENESS,
  );
}

function shapeOf(drawing: Drawing, area: Area, style: Style): Shape | undefined {
  const { bars, height } = overlay.design.viz;
  const n = clamp(Math.trunc(bars), 8, 96);
  const tallness = height || 1;
  const full = area.height * tallness;
  switch (style) {
    case 'bars':
    case 'mirror':
    case 'led':
      return barsIn(area, drawing, style, n, full);
    case 'wave':
    case 'line':
      return curveIn(area, drawing, style, n, full);
    case 'circle':
      return raysAround(area, drawing, n, tallness);
    default:
      return undefined;
  }
}

export function drawViz(drawing: Drawing, area: Area, style: Style, opacity: number): void {
  const shape = area.width > 0 && shapeOf(drawing, area, style);
  if (!shape) return;
  drawing.globalAlpha = clamp(opacity);
  if (overlay.design.viz.glow) paintLight(drawing, shape, area);
  paint(drawing, shape);
  drawing.globalAlpha = 1;
}
