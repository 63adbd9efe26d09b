/** The record of a design: what it holds by default, and how one from elsewhere takes that form. */
import type { ThemeDraft } from '../../facades/designs';

/** In this order every design is kept, so that equal ones have the same text. */
export const DEFAULT_DESIGN: Readonly<ThemeDraft> = {
  accent: '#00D9FF',
  panel: '#12141C',
  background: '#0A0B10',
  line: '#23283A',
  muted: '#8A8F9C',
  fs_visualizer_theme: 'cover',
  lyrics_scale: 1,
  player_blur: 90,
  art_corner_radius: 20,
  ambient_enabled: true,
  font_style: 'default',
  lyrics_accent: false,
  lyrics_centered: false,
  cover_glow: false,
  accent_play_button: false,
  mini_player_blur: true,
  progress_accent: true,
  viz_color_mode: 'accent',
  viz_color: '#00D9FF',
  viz_intensity: 1,
  viz_beat_fx: true,
  fs_mix_anim: true,
};

/** The colours that make a design, by which two of them are told apart. */
export const PALETTE_FIELDS = ['accent', 'panel', 'background', 'line', 'muted'] as const;
const COLOR_FIELDS = [...PALETTE_FIELDS, 'viz_color'] as const;

const COLOR_MODES: readonly string[] = ['accent', 'cover', 'rainbow', 'custom'];

/** "#" and six digits in capitals, from six digits with or without it; undefined for anything else. */
export function readColor(value: unknown): string | undefined {
  const text = typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
  const [, digits] = /^#?([\da-f]{6})$/i.exec(text) ?? [];
  return digits && `#${digits.toUpperCase()}`;
}

/**
 * A complete design from any value, such as one that a stranger has shared. Colours are sound afterwards; numbers come
 * as they are, since other platforms may have wider ranges: read them by `numberOf`. Fields of other platforms stay.
 */
export function normalizeDesign(value: unknown): ThemeDraft {
  const given = value instanceof Object && !Array.isArray(value) ? value : {};
  const design: ThemeDraft = { ...DEFAULT_DESIGN, ...given };
  for (const field of COLOR_FIELDS) design[field] = readColor(design[field]) ?? DEFAULT_DESIGN[field];
  if (!COLOR_MODES.includes(design.viz_color_mode)) design.viz_color_mode = DEFAULT_DESIGN.viz_color_mode;
  return design;
}

export type NumberField = 'lyrics_scale' | 'player_blur' | 'art_corner_radius' | 'viz_intensity';

/** What a stranger has put in a number's place may be anything. */
export function readNumber(value: unknown, otherwise: number): number {
  const isNumber = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  const number = isNumber ? Number(value) : Number.NaN;
  return Number.isFinite(number) ? number : otherwise;
}

export const numberOf = (design: ThemeDraft, field: NumberField): number =>
  readNumber(design[field], DEFAULT_DESIGN[field]);

export const haveSameColors = (one: ThemeDraft, other: ThemeDraft): boolean =>
  PALETTE_FIELDS.every((field) => one[field] === other[field]);
