/** What follows from a design's colours. All of them are "#" and six hexadecimal digits. */

type Channels = readonly [red: number, green: number, blue: number];

function channelsOf(color: string): Channels {
  const value = Number.parseInt(color.slice(1), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

export function mix(color: string, other: string, share: number): string {
  const others = channelsOf(other);
  const mixed = channelsOf(color).map((value, index) => value + ((others[index] ?? 0) - value) * share);
  return `#${mixed.map((value) => Math.round(value).toString(16).padStart(2, '0')).join('')}`;
}

export const withOpacity = (color: string, opacity: number): string =>
  `rgba(${channelsOf(color).join(', ')}, ${opacity})`;

/** How bright a colour is to the eye, from 0 to 1. */
function luminanceOf(color: string): number {
  const [red, green, blue] = channelsOf(color).map((value) => {
    const share = value / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  }) as unknown as Channels;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

export const isLight = (background: string): boolean => luminanceOf(background) > 0.45;

/** On a brighter accent white would have less than three times its luminance, and could hardly be read. */
const BRIGHTEST_UNDER_WHITE = 0.3;
export const textOn = (accent: string): string =>
  luminanceOf(accent) > BRIGHTEST_UNDER_WHITE ? '#000000' : '#FFFFFF';

/** The logo's own blue, in degrees. */
const LOGO_HUE = 208;

/** The filter that gives the logo the accent's hue; a grey accent makes it grey. */
export function logoFilter(accent: string): string {
  const [red, green, blue] = channelsOf(accent).map((value) => value / 255) as unknown as Channels;
  const most = Math.max(red, green, blue);
  const range = most - Math.min(red, green, blue);
  const saturation = most && range / most;
  if (saturation < 0.15) return `grayscale(1) brightness(${most > 0.6 ? 1.7 : 1.1})`;

  let sixth = (red - green) / range + 4;
  if (most === red) sixth = (green - blue) / range;
  else if (most === green) sixth = (blue - red) / range + 2;
  const hue = Math.round(sixth * 60 + 360) % 360;
  const strength = (0.6 + 0.6 * saturation).toFixed(2);
  const brightness = (0.85 + 0.25 * most).toFixed(2);
  return `hue-rotate(${hue - LOGO_HUE}deg) saturate(${strength}) brightness(${brightness})`;
}
