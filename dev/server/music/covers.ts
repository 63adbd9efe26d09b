/** Abstract covers, drawn from nothing but a text: the same text always has the same picture. */
import { clamp } from '../../../src/shared/clamp';
import type { Song } from './catalogue';
import { encodePng } from './png';
import { pick, randomFrom } from './random';

type Color = readonly [red: number, green: number, blue: number];
/** Where a point lies in the picture: which of the layers, and how light it is there, 0 to 1. */
type Painter = (x: number, y: number) => number;

/** The picture has 256 colours: four layers of 64 shades each. Grain hides the steps between them. */
const SHADES = 64;
const LAYERS = 4;

const palettes: readonly [readonly string[], ...(readonly string[])[]] = [
  ['#14213d', '#3d5a80', '#ee6c4d', '#ffe8c2'],
  ['#2d1e2f', '#a23b72', '#f18f01', '#ffe3b3'],
  ['#0b3c49', '#13747d', '#fc7753', '#f2efc7'],
  ['#1f2041', '#4b3f72', '#ffc857', '#119da4'],
  ['#102542', '#f87060', '#cdd7d6', '#ffffff'],
  ['#283618', '#606c38', '#dda15e', '#fefae0'],
  ['#03071e', '#6a040f', '#e85d04', '#ffba08'],
  ['#231942', '#5e548e', '#be95c4', '#f3e1ec'],
  ['#004e64', '#00a5cf', '#25a18e', '#d9fbe0'],
  ['#2b2d42', '#8d99ae', '#ef233c', '#f4f5f8'],
];

const colorOf = (hex: string): Color => {
  const value = Number.parseInt(hex.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
};

const between = (a: Color, b: Color, share: number): Color => [
  a[0] + (b[0] - a[0]) * share,
  a[1] + (b[1] - a[1]) * share,
  a[2] + (b[2] - a[2]) * share,
];

/** Each layer runs from one colour of the picture towards another. */
function paletteBytes(colors: readonly string[]): Buffer {
  const all = colors.map(colorOf);
  const color = (i: number): Color => all[Math.min(i, all.length - 1)] ?? [128, 128, 128];
  const ramps: readonly (readonly [Color, Color])[] = [
    [color(0), color(1)],
    [color(1), color(2)],
    [between(color(2), color(0), 0.25), color(3)],
    [between(color(0), color(1), 0.35), between(color(2), color(1), 0.3)],
  ];
  return Buffer.from(
    ramps.flatMap(([from, to]) =>
      Array.from({ length: SHADES }, (_, shade) =>
        between(from, to, shade / (SHADES - 1)).map(Math.round),
      ).flat(),
    ),
  );
}

/** A layer and a lightness in one number. */
const shade = (layer: number, light: number): number =>
  layer * SHADES + clamp(light * (SHADES - 1), 0, SHADES - 1.01);

/** A sun over hills or water. */
function landscape(random: () => number): Painter {
  const sunX = 0.25 + random() * 0.5;
  const sunY = 0.28 + random() * 0.18;
  const size = 0.14 + random() * 0.14;
  const waves = [0, 1, 2].map((i) => ({
    height: 0.56 + i * 0.14,
    swing: 0.02 + random() * 0.05,
    width: 3 + random() * 6,
    shift: random() * 7,
  }));
  return (x, y) => {
    for (let i = waves.length - 1; i >= 0; i--) {
      const wave = waves[i];
      if (wave === undefined) continue;
      const top = wave.height + wave.swing * Math.sin(x * wave.width + wave.shift);
      if (y > top) return shade(i === 1 ? 1 : i === 0 ? 3 : 0, 0.75 - (y - top) * 1.9);
    }
    const far = Math.hypot(x - sunX, y - sunY);
    return far < size
      ? shade(2, 1 - (y - sunY + size) / (size * 3))
      : shade(0, y * 1.1 + 0.25 * Math.exp((size - far) * 7));
  };
}

/** Discs that overlap like panes of glass. */
function discs(random: () => number): Painter {
  const all = Array.from({ length: 3 + Math.floor(random() * 3) }, () => ({
    x: 0.15 + random() * 0.7,
    y: 0.15 + random() * 0.7,
    size: 0.14 + random() * 0.24,
  }));
  const slope = random() * 2 - 1;
  return (x, y) => {
    let inside = 0;
    let light = 0;
    for (const disc of all) {
      const far = ((x - disc.x) ** 2 + (y - disc.y) ** 2) / disc.size ** 2;
      if (far >= 1) continue;
      inside += 1;
      light += 0.3 + 0.5 * far;
    }
    return inside === 0
      ? shade(0, 0.45 + (x - 0.5) * slope * 0.7 + (y - 0.5) * 0.6)
      : shade(1 + (inside % 3), light / inside);
  };
}

/** Rings around a point, cut by a diagonal. */
function rings(random: () => number): Painter {
  const centreX = random();
  const centreY = random();
  const count = 5 + random() * 6;
  const cut = 0.3 + random() * 0.5;
  return (x, y) => {
    const far = Math.hypot(x - centreX, y - centreY) * count;
    const ring = Math.floor(far);
    const light = 0.25 + 0.65 * (far - ring);
    return x * cut + y * (1 - cut) < 0.5
      ? shade(ring % 2 === 0 ? 0 : 1, light)
      : shade(ring % 2 === 0 ? 2 : 3, 1 - light);
  };
}

/** Folds of cloth. */
function folds(random: () => number): Painter {
  const angle = random() * 3.1;
  const [across, down] = [Math.cos(angle), Math.sin(angle)];
  const width = 4 + random() * 5;
  const bend = 0.5 + random();
  return (x, y) => {
    const along = x * across + y * down;
    const fold = (along + bend * 0.16 * Math.sin((x * down - y * across) * 5)) * width + 20;
    const band = Math.floor(fold);
    const inside = fold - band;
    return shade(band % LAYERS, 0.12 + 0.8 * inside * inside);
  };
}

/** A PNG of the given height; `colors` go from the background's to the brightest. */
export function coverFor(text: string, size: number, colors?: readonly string[], width = size): Buffer {
  const random = randomFrom(text);
  const chosen = colors ?? pick(palettes, random);
  const paint = pick([landscape, discs, rings, folds], random)(random);
  const rows = Buffer.alloc((width + 1) * size);
  let grain = Math.floor(random() * 2 ** 31) | 1;
  for (let y = 0; y < size; y++) {
    const row = y * (width + 1) + 1;
    for (let x = 0; x < width; x++) {
      const value = paint((x + 0.5) / size, (y + 0.5) / size);
      grain ^= grain << 13;
      grain ^= grain >>> 17;
      grain ^= grain << 5;
      const layer = value & ~(SHADES - 1);
      const light = value - layer + ((grain & 255) / 255 - 0.5) * 3.2;
      rows[row + x] = layer + clamp(light + 0.5, 0, SHADES - 1);
    }
  }
  return encodePng(width, size, rows, paletteBytes(chosen));
}

/** Songs of one album share its picture, each in colours of its own; some songs have no cover. */
export function songCover(song: Song, size: number): Buffer | undefined {
  if (song.cover === 'none') return undefined;
  const width = song.cover === 'wide' ? Math.round((size * 16) / 9) : size;
  return coverFor(`${song.artist} ${song.album}`, size, song.colors, width);
}
