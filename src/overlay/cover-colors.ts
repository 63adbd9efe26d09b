/** Finds the two colours that a cover is remembered by. */
import type { Rgb } from '../shared/overlay-design';

const EDGE = 24;
/** Darker pixels have no colour to speak of. */
const DARKEST = 0.18;
/** The brightest part of what is found, so that it shines on every ground. */
const BRIGHTEST = 235;

interface Bucket {
  weight: number;
  sum: [number, number, number];
}

/** In degrees; below 0 for some reds. */
function hueOf([red, green, blue]: Rgb, max: number, min: number): number {
  if (max === min) return 0;
  const range = max - min;
  if (max === red) return (((green - blue) / range) % 6) * 60;
  return (max === green ? (blue - red) / range + 2 : (red - green) / range + 4) * 60;
}

function shining({ sum: [red, green, blue] }: Bucket): Rgb {
  const factor = BRIGHTEST / Math.max(red, green, blue);
  return [red * factor, green * factor, blue * factor];
}

/** From pixels as a canvas gives them: four bytes each. */
export function mainColors(pixels: ArrayLike<number>): [Rgb, Rgb] {
  const buckets = Array.from({ length: 13 }, (): Bucket => ({ weight: 0, sum: [0, 0, 0] }));
  for (let i = 0; i + 3 < pixels.length; i += 4) {
    const color: Rgb = [pixels[i] ?? 0, pixels[i + 1] ?? 0, pixels[i + 2] ?? 0];
    const max = Math.max(...color);
    const brightness = max / 255;
    if (brightness < DARKEST) continue;
    const min = Math.min(...color);
    const bucket = buckets[Math.round(((hueOf(color, max, min) + 360) % 360) / 30)];
    if (!bucket) continue;
    const weight = ((max - min) / max) ** 2 * brightness + 0.02;
    bucket.weight += weight;
    for (const [part, value] of color.entries()) bucket.sum[part as 0 | 1 | 2] += value * weight;
  }
  const [heaviest, next] = buckets.filter(({ weight }) => weight > 0).sort((a, b) => b.weight - a.weight);
  const first: Rgb = heaviest ? shining(heaviest) : [0, 217, 255];
  return [first, next ? shining(next) : [first[2], first[0], first[1]]];
}

/**
 * Also brings the picture into the browser's memory, so that it is there when the card shows it. Undefined when the
 * picture doesn't come, null when its colours can't be read.
 */
export async function readCover(address: string): Promise<[Rgb, Rgb] | null | undefined> {
  const picture = new Image();
  picture.src = address;
  try {
    await picture.decode();
  } catch {
    return undefined;
  }
  try {
    const canvas = document.createElement('canvas');
    canvas.width = canvas.height = EDGE;
    const drawing = canvas.getContext('2d', { willReadFrequently: true });
    drawing?.drawImage(picture, 0, 0, EDGE, EDGE);
    return drawing && mainColors(drawing.getImageData(0, 0, EDGE, EDGE).data);
  } catch {
    return null;
  }
}
