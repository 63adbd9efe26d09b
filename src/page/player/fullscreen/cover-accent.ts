/** Finds the colour that stands for a cover, made fit to be read on the dark player. */
import { clamp } from '../../../shared/clamp';

type Channels = readonly [red: number, green: number, blue: number];

const EDGE = 24;
const OPAQUE = 200;
/** Darker pixels have no colour that anybody sees. */
const VISIBLE = 40;
const COLORED = 0.15;

const saturationOf = (color: Channels) => {
  const brightest = Math.max(...color);
  return brightest && (brightest - Math.min(...color)) / brightest;
};

/** The strongest colour, or the mean of a cover that has none; null when there is nothing to see. */
export function mainColor(pixels: Uint8ClampedArray): Channels | null {
  const sum: [number, number, number] = [0, 0, 0];
  let count = 0;
  let strongest: Channels = [0, 0, 0];
  for (let at = 0; at < pixels.length; at += 4) {
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixels.subarray(at, at + 4);
    if (alpha < OPAQUE) continue;
    const color = [red, green, blue] as const;
    count++;
    sum[0] += red;
    sum[1] += green;
    sum[2] += blue;
    if (Math.max(...color) > VISIBLE && saturationOf(color) > saturationOf(strongest)) strongest = color;
  }
  if (count === 0) return null;
  return saturationOf(strongest) > COLORED ? strongest : [sum[0] / count, sum[1] / count, sum[2] / count];
}

function hueOf([red, green, blue]: Channels): number {
  const brightest = Math.max(red, green, blue);
  const range = brightest - Math.min(red, green, blue);
  if (range === 0) return 0;
  if (brightest === red) return (60 * (green - blue)) / range + 360;
  return brightest === green ? 120 + (60 * (blue - red)) / range : 240 + (60 * (red - green)) / range;
}

/** Hue in degrees; saturation, lightness and the channels from 0 to 1. */
function fromHsl(hue: number, saturation: number, lightness: number): Channels {
  const reach = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number) => {
    const position = (offset + hue / 30) % 12;
    return lightness - reach * Math.max(-1, Math.min(position - 3, 9 - position, 1));
  };
  return [channel(0), channel(8), channel(4)];
}

const linear = (channel: number) => ((channel + 0.055) / 1.055) ** 2.4;
const luminance = ([red, green, blue]: Channels) =>
  0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);

/** Keeps the hue, and makes the colour strong and bright enough; what is nearly grey stays so. */
export function readable(color: Channels): string {
  const brightest = Math.max(...color) / 255;
  const darkest = Math.min(...color) / 255;
  const hue = hueOf(color);
  const saturation = saturationOf(color) > COLORED ? clamp(saturationOf(color), 0.6, 0.92) : 0.08;
  let lightness = clamp((brightest + darkest) / 2, 0.55, 0.72);
  while (luminance(fromHsl(hue, saturation, lightness)) < 0.3) lightness += 0.01;
  const digits = fromHsl(hue, saturation, lightness).map((channel) =>
    Math.round(channel * 255)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${digits.join('')}`;
}

/** A picture whose pixels may be read; null when there is none. */
export async function loadPicture(address: string): Promise<HTMLImageElement | null> {
  const picture = new Image();
  picture.crossOrigin = 'anonymous';
  picture.src = address;
  try {
    await picture.decode();
    return picture;
  } catch {
    return null;
  }
}

/** The accent of a loaded cover; null when it has no colour, or doesn't let its pixels be read. */
export function accentOf(cover: HTMLImageElement): string | null {
  try {
    const context = new OffscreenCanvas(EDGE, EDGE).getContext('2d');
    context?.drawImage(cover, 0, 0, EDGE, EDGE);
    const color = context && mainColor(context.getImageData(0, 0, EDGE, EDGE).data);
    return color && readable(color);
  } catch {
    return null;
  }
}
