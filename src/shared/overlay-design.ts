/** The overlay's design: what it is until somebody changes it, how a given one is read, and the codes that share it. */
import type { OverlayDesign } from './stream-overlay';

/** A design with gaps, which the defaults fill. */
export type DesignChanges = {
  [Field in keyof OverlayDesign]?: OverlayDesign[Field] extends object
    ? Partial<OverlayDesign[Field]>
    : OverlayDesign[Field];
};

/** The design until somebody changes it. */
export const DEF: Readonly<OverlayDesign> = {
  layout: 'card',
  anchor: 'bl',
  margin: 32,
  scale: 1,
  theme: {
    bg: 'glass',
    bgColor: '#0a0b10',
    bgColor2: '#1b1f3a',
    bgOpacity: 0.72,
    radius: 16,
    accent: '#00d9ff',
    accent2: '#7c6cff',
    colorMode: 'custom',
    font: 'segoe',
    textColor: '#ffffff',
    upper: false,
    shadow: true,
    border: false,
  },
  show: {
    cover: true,
    title: true,
    artist: true,
    progress: true,
    times: true,
    label: true,
    next: false,
    bpm: false,
    eq: true,
    wish: true,
    wishes: true,
    srhint: true,
  },
  labelText: 'Jetzt läuft',
  viz: { style: 'bars', place: 'inside', bars: 32, height: 1, opacity: 0.4, glow: true },
  fx: {
    pulse: 0.5,
    glow: 0.6,
    shake: 0,
    particles: 0,
    rainbowSpeed: 1,
    chroma: 0,
    borderRun: false,
    spin: true,
    beatFlash: 0.3,
  },
  anim: { change: 'slide', autoHide: true, popup: 0 },
  marquee: true,
  writeTxt: false,
  txtTemplate: '{artist} – {title}',
  txtWhenPaused: '',
};

type Fields = Record<string, unknown>;

const isObject = (value: unknown): value is Fields =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/**
 * A copy of the defaults with what is given laid over it, group by group. Values are taken as they are, so whoever draws
 * one reads it as what it should be: foreign designs may hold anything.
 */
export function merge<Defaults extends object>(defaults: Defaults, given: unknown): Defaults {
  const result = structuredClone(defaults) as Fields;
  if (!isObject(given)) return result as Defaults;
  for (const [key, value] of Object.entries(given)) {
    // Assigned, it would change what every record of the page inherits from.
    if (key === '__proto__') continue;
    const group = Object.hasOwn(result, key) && result[key];
    result[key] = isObject(group) ? merge(group, value) : value;
  }
  return result as Defaults;
}

export type Rgb = readonly [red: number, green: number, blue: number];

/** Reads "#00d9ff" or "#0df"; whatever is no colour counts as black. */
export function rgbOf(color: unknown): Rgb {
  const digits = String(color ?? '').replace('#', '');
  const number = Number.parseInt(digits.length === 3 ? digits.replace(/./g, '$&$&') : digits, 16) || 0;
  return [(number >> 16) & 255, (number >> 8) & 255, number & 255];
}

/** The same colour as "#" and six digits, whatever was given. */
export function hexOf(color: unknown): string {
  return `#${rgbOf(color)
    .map((part) => part.toString(16).padStart(2, '0'))
    .join('')}`;
}

export const CODE_START = 'KAVORON-OVERLAY:';

export function designCode(design: OverlayDesign): string {
  const bytes = new TextEncoder().encode(JSON.stringify(design));
  return CODE_START + btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
}

/** Fails for what is no design code; the beginning may be missing. */
export function readDesignCode(code: string): OverlayDesign {
  const text = code.trim();
  const bytes = atob(text.startsWith(CODE_START) ? text.slice(CODE_START.length) : text);
  const json = new TextDecoder('utf-8', { fatal: true }).decode(
    Uint8Array.from(bytes, (byte) => byte.charCodeAt(0)),
  );
  return merge(DEF, JSON.parse(json));
}
