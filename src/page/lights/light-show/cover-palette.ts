/** Takes the show's colours from the cover of the track that plays. */
import type { TrackName } from '../../../shared/records';
import { coverAddress } from '../../core/addresses';
import type { LightColor } from '../../facades/lights';
import { isTrack } from '../light-core/hearing-state';
import { colorOfHue, WHITE } from '../light-core/light-colors';
import { wrap } from '../light-core/show-math';
import { rig } from './show-rig';

const EDGE = 32;
const HUES = 24;
const MOST_COLORS = 4;
/** Weaker colours than these don't count, nor do hues that hardly occur. */
const SATURATED = 0.25;
const BRIGHT = 0.2;
const FREQUENT = 0.5;

function hueOf(r: number, g: number, b: number, highest: number, range: number): number {
  if (highest === r) return wrap((g - b) / range / 6, 1);
  return highest === g ? ((b - r) / range + 2) / 6 : ((r - g) / range + 4) / 6;
}

/** How much of each hue there is. */
function weighHues(pixels: Uint8ClampedArray): number[] {
  const weights = Array<number>(HUES).fill(0);
  for (let at = 0; at < pixels.length; at += 4) {
    const [r = 0, g = 0, b = 0] = pixels.subarray(at, at + 3);
    const highest = Math.max(r, g, b);
    const range = highest - Math.min(r, g, b);
    const value = highest / 255;
    if (value <= BRIGHT || range / highest <= SATURATED) continue;
    const hue = Math.floor(hueOf(r, g, b, highest, range) * HUES) % HUES;
    weights[hue] = (weights[hue] ?? 0) + (range / highest) * value;
  }
  return weights;
}

/** The strongest hues as full colours, none next to another; null for a cover without colours. */
export function coverColors(pixels: Uint8ClampedArray): LightColor[] | null {
  const weights = weighHues(pixels);
  const hues: number[] = [];
  while (hues.length < MOST_COLORS) {
    const most = Math.max(...weights);
    if (most <= FREQUENT) break;
    const hue = weights.indexOf(most);
    for (let near = hue - 2; near <= hue + 2; near++) weights[wrap(near, HUES)] = 0;
    hues.push((hue + 0.5) / HUES);
  }
  const [only] = hues;
  if (only === undefined) return null;
  return hues.length > 1 ? hues.map(colorOfHue) : [colorOfHue(only), colorOfHue(only + 0.5), WHITE];
}

async function readPixels(address: string): Promise<Uint8ClampedArray | undefined> {
  const cover = new Image();
  cover.crossOrigin = 'anonymous';
  cover.src = address;
  await cover.decode();
  const context = new OffscreenCanvas(EDGE, EDGE).getContext('2d');
  context?.drawImage(cover, 0, 0, EDGE, EDGE);
  return context?.getImageData(0, 0, EDGE, EDGE).data;
}

let wanted: TrackName = '';

export async function loadArtPalette(track: TrackName): Promise<void> {
  wanted = track;
  rig.coverColors = null;
  if (!isTrack(track)) return;
  try {
    const pixels = await readPixels(coverAddress(track));
    if (pixels && wanted === track) rig.coverColors = coverColors(pixels);
  } catch {
    // A track without a cover is lit in the palette's colours.
  }
}
