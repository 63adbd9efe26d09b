/**
 * Lays a design over the classic theme: as values of the page's style variables on the root element, which win over the
 * themes' rules, and as classes of the body. Nothing is drawn anew, so a slider may do it on every frame.
 */
import type { ThemeDraft } from '../../facades/designs';
import { isLight, logoFilter, mix, textOn, withOpacity } from './color-mixing';
import { readNumber } from './theme-draft';

const SANS = ['Segoe UI Variable Text', 'Segoe UI'];
const FONTS: ReadonlyMap<string, readonly string[]> = new Map([
  [
    'default',
    ['-apple-system', 'BlinkMacSystemFont', 'SF Pro Text', ...SANS, 'Inter', 'Roboto', 'sans-serif'],
  ],
  ['rounded', ['SF Pro Rounded', 'Nunito', 'Varela Round', ...SANS, 'sans-serif']],
  ['serif', ['New York', 'Iowan Old Style', 'Georgia', 'Times New Roman', 'serif']],
  ['monospaced', ['SF Mono', 'Cascadia Code', 'Consolas', 'Courier New', 'monospace']],
]);

/** The font families of a design's style. */
export function fontOf(style: string): string {
  const families = FONTS.get(style) ?? FONTS.get('default') ?? [];
  return families.map((family) => (family.includes(' ') ? `"${family}"` : family)).join(', ');
}

function variablesOf(design: ThemeDraft): Record<string, string> {
  const { accent, panel, background, line, muted } = design;
  const light = isLight(background);
  return {
    '--bg': background,
    '--panel': panel,
    '--panel-2': mix(panel, light ? '#000000' : '#FFFFFF', 0.05),
    '--line': line,
    '--text': light ? '#14161C' : '#ECEFF6',
    '--muted': muted,
    '--cyan': accent,
    '--violet': accent,
    '--accent-soft': withOpacity(accent, 0.16),
    '--accent-strong': mix(accent, '#FFFFFF', 0.15),
    '--on-accent': textOn(accent),
    '--sidebar-bg': withOpacity(panel, 0.72),
    '--app-font': fontOf(design.font_style),
    '--art-radius': `${readNumber(design.art_corner_radius, 0)}px`,
    '--fs-blur': `${Math.round(readNumber(design.player_blur, 0) / 2)}px`,
    '--lyrics-scale': String(readNumber(design.lyrics_scale, 1) || 1),
    '--logo-filter': logoFilter(accent),
  };
}

const classesOf = (design?: ThemeDraft) => ({
  'kt-cover-glow': design?.cover_glow === true,
  'kt-accent-play': design?.accent_play_button === true,
  'kt-lyrics-centered': design?.lyrics_centered === true,
  'kt-lyrics-accent': design?.lyrics_accent === true,
  'kt-no-ambient': design?.ambient_enabled === false,
  'kt-no-progress-accent': design?.progress_accent === false,
});

const root = document.documentElement;
/** The variables that are set. */
let laid: Readonly<Record<string, string>> = {};

/** Colours, font and measures, which the page can have before its body is there. */
export function layColors(design: ThemeDraft): void {
  const variables = variablesOf(design);
  for (const [name, value] of Object.entries(variables)) {
    if (laid[name] !== value) root.style.setProperty(name, value);
  }
  laid = variables;
  const theme = isLight(design.background) ? 'custom-light' : 'custom';
  if (root.dataset['theme'] !== theme) root.dataset['theme'] = theme;
  root.dataset['customTheme'] = '1';
}

/** Shows what a design says of the player, or without one what the classic themes say. */
export function layClasses(design?: ThemeDraft): void {
  for (const [name, on] of Object.entries(classesOf(design))) document.body.classList.toggle(name, on);
}

/** Takes a design off; who calls it also gives the root its classic theme back. */
export function takeOffDesign(): void {
  for (const name of Object.keys(laid)) root.style.removeProperty(name);
  laid = {};
  delete root.dataset['customTheme'];
  layClasses();
}
