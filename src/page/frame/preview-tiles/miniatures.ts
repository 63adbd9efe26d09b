/** Small pictures of what a choice looks like, drawn with plain elements in the colours around them. */
import './miniatures.css';
import type { ThemeDraft } from '../../facades/designs';
import { html, type Markup } from '../../ui/markup/markup';

export type Palette = Pick<ThemeDraft, 'accent' | 'panel' | 'background' | 'line' | 'muted'>;

/** Heights in per cent, from left to right. */
const BARS = [28, 46, 64, 40, 78, 92, 58, 84, 50, 68, 36, 24];
/** Places in per cent, from the left and from the top. */
const SPARKS = [
  [10, 30],
  [19, 72],
  [27, 16],
  [34, 84],
  [63, 12],
  [70, 78],
  [76, 34],
  [84, 62],
  [90, 20],
  [94, 84],
] as const;

const MOTION: Record<string, Markup> = {
  bars: html`${BARS.map((height) => html`<i style="height:${height}%"></i>`)}`,
  particles: html`${SPARKS.map(([left, top]) => html`<i style="left:${left}%;top:${top}%"></i>`)}`,
  wave: html`<svg viewBox="0 0 120 24" preserveAspectRatio="none"><path d="M0 12c10-14 20-14 30 0s20 14 30 0 20-14 30 0 20 14 30 0"/></svg>`,
};

/** The fullscreen player with what moves behind its cover. */
export function fullscreenPicture(design: string): Markup {
  return html`<span class="pv pv-fs pv-${design}">${MOTION[design] ?? html`<i></i>`}<b></b></span>`;
}

const cells = (count: number) => html`${Array.from({ length: count }, () => html`<i></i>`)}`;

/** The window with the player's bar at its top or its bottom, and a wide or a slim sidebar. */
function windowPicture(bar: string, sidebar: string): Markup {
  return html`<span class="pv pv-win ${bar} ${sidebar}">
    <span class="pv-side">${cells(4)}</span><span class="pv-bar">${cells(2)}</span><span class="pv-body">${cells(6)}</span>
  </span>`;
}

export const barPicture = (position: string) => windowPicture(position, 'full');
export const sidebarPicture = (mode: string) => windowPicture('top', mode);

const coloredWindow = (colors: Markup) => html`<span class="pv pv-win pv-rows top full" ${colors}>
  <span class="pv-side">${cells(4)}</span><span class="pv-bar">${cells(2)}</span><span class="pv-body">${cells(6)}</span>
</span>`;

export const themePicture = (id: string) => coloredWindow(html`data-theme="${id}"`);
export const palettePicture = ({ accent, panel, background, line, muted }: Palette) =>
  coloredWindow(
    html`style="--cyan:${accent};--panel:${panel};--bg:${background};--line:${line};--muted:${muted}"`,
  );
