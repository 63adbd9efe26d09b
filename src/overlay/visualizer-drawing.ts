/** Draws the music into a rectangle, in the design's style. Each drawing is one path, so that its light is blurred once. */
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

function roundRect(drawing: Drawing, x: number, y: number, width: number, height: number, r: number): void {
  drawing.roundRect(x, y, width, height, Math.min(r, height / 2));
}

function drawBars(drawing: Drawing, area: Area, style: Style, n: number, full: number): void {
  const { x, y, width, height } = area;
  const values = bands(n);
  const gap = Math.max(1.5, (0.28 * width) / n);
  const bar = width / n - gap;
  const bottom = y + height;
  const segment = Math.max(3, full / 14);
  drawing.fillStyle = addColors(
    drawing.createLinearGradient(x + width / n / 2, 0, x + width - width / n / 2, 0),
    n,
  );
  for (let i = 0; i < n; i++) {
    const left = x + i * (bar + gap) + gap / 2;
    // The lowest bands stand in a mirror's middle.
    const band = style === 'mirror' ? Math.min(n - 1, Math.round(Math.abs(i - (n - 1) / 2) * 2)) : i;
    const tall = Math.max(2, (values[band] ?? 0) * full);
    if (style === 'led') {
      for (let j = 0; j < Math.floor(tall / segment); j++) {
        drawing.rect(left, bottom - (j + 1) * segment + 1, bar, segment - 2);
      }
    } else {
      const top = style === 'mirror' ? y + (height - tall) / 2 : bottom - tall;
      roundRect(drawing, left, top, bar, tall, Math.min(bar / 2, 4));
    }
  }
  drawing.fill();
}

function drawCurve(drawing: Drawing, area: Area, style: Style, n: number, full: number): void {
  const { x, y, width, height } = area;
  const bottom = y + height;
  const points = bands(n).map((value, i) => ({
    x: x + (i / (n - 1)) * width,
    y: bottom - Math.max(1, value * full),
  }));
  for (const [i, point] of points.entries()) {
    const former = points[i - 1];
    if (!former) drawing.moveTo(point.x, point.y);
    else drawing.quadraticCurveTo(former.x, former.y, (former.x + point.x) / 2, (former.y + point.y) / 2);
  }
  drawing.lineTo(x + width, points.at(-1)?.y ?? bottom);
  const across = addColors(drawing.createLinearGradient(x, 0, x + width, 0), 2);
  if (style === 'line') {
    drawing.strokeStyle = across;
    drawing.lineWidth = 3;
    drawing.lineJoin = 'round';
    drawing.stroke();
    return;
  }
  drawing.lineTo(x + width, bottom);
  drawing.lineTo(x, bottom);
  const down = drawing.createLinearGradient(0, bottom - full, 0, bottom);
  down.addColorStop(0, css(barColor(0, 2), 0.95));
  down.addColorStop(1, css(barColor(1, 2), 0.1));
  drawing.fillStyle = isRainbow() ? across : down;
  drawing.fill();
}

/** Rays around the cover, which the rectangle holds; both halves are alike. */
function drawRays(drawing: Drawing, { x, y, width, height }: Area, n: number, tallness: number): void {
  const middle = { x: x + width / 2, y: y + height / 2 };
  const inner = Math.max(width, height) / 2 + 4;
  const length = Math.max(30, 0.9 * inner) * tallness;
  const rays = Math.max(24, 2 * n);
  const values = bands(rays / 2);
  for (let i = 0; i < rays; i++) {
    const value = values[i < rays / 2 ? i : rays - 1 - i] ?? 0;
    const angle = (i / rays) * 2 * Math.PI - Math.PI / 2;
    const outer = inner + 3 + value * length;
    drawing.moveTo(middle.x + Math.cos(angle) * inner, middle.y + Math.sin(angle) * inner);
    drawing.lineTo(middle.x + Math.cos(angle) * outer, middle.y + Math.sin(angle) * outer);
  }
  const around = drawing.createConicGradient(-Math.PI / 2, middle.x, middle.y);
  addColors(around, rays / 2, (share) => share / 2);
  drawing.strokeStyle = addColors(around, rays / 2, (share) => 1 - share / 2);
  drawing.lineCap = 'round';
  drawing.lineWidth = Math.max(2, (0.55 * 2 * Math.PI * inner) / rays);
  drawing.stroke();
}

export function drawViz(drawing: Drawing, area: Area, style: Style, opacity: number): void {
  const { viz } = overlay.design;
  if (area.width === 0) return;
  const n = Math.min(96, Math.max(8, Math.trunc(viz.bars)));
  const tallness = viz.height || 1;
  drawing.save();
  drawing.globalAlpha = Math.min(1, Math.max(0, opacity));
  if (viz.glow) {
    drawing.shadowBlur = 14 + 18 * music.kick;
    drawing.shadowColor = css(barColor(0, 1), 0.9);
  }
  drawing.beginPath();
  if (style === 'circle') drawRays(drawing, area, n, tallness);
  else if (style === 'wave' || style === 'line') drawCurve(drawing, area, style, n, area.height * tallness);
  else if (style !== 'off') drawBars(drawing, area, style, n, area.height * tallness);
  drawing.restore();
}
