/** Lays the overlay out after its design. */
import { byId } from '../page/ui/markup/elements';
import { assign } from '../shared/assign';
import { hexOf, rgbOf } from '../shared/overlay-design';
import type { OverlayDesign } from '../shared/stream-overlay';
import { css } from './colors';
import { readDesign } from './design-reading';
import { useFont } from './fonts';
import { cardBg, root, w } from './overlay-parts';
import { isVizAlone, overlay } from './overlay-state';
import { renderSr } from './request-boxes';
import { fitMarquee } from './running-lines';

/** By how much of its own size the overlay moves back from where it is anchored. */
export const placement = { x: '0px', y: '0px' };

const SWITCHED = ['cover', 'title', 'artist', 'progress', 'times', 'label', 'next', 'eq'] as const;
const CHANGES = ['slide', 'fade', 'flip', 'zoom', 'drop', 'glitch'];
const SIDES: Readonly<Record<string, string>> = { t: 'top', b: 'bottom', l: 'left', r: 'right' };
const TEXT_SHADOW = '0 2px 8px rgba(0, 0, 0, 0.7)';
const BLUR = 'blur(14px) saturate(1.4)';

export function updateColorsStatic(): void {
  const { colorMode, accent, accent2 } = overlay.design.theme;
  if (colorMode === 'rainbow') return;
  const own = [rgbOf(accent), rgbOf(accent2)] as const;
  [overlay.a1, overlay.a2] = (colorMode === 'cover' && overlay.coverColors) || own;
}

function switchParts({ layout, show, anchor, viz }: OverlayDesign): void {
  const classes = [
    `L-${layout.replace(/\W/g, '')}`,
    w.classList.contains('hidden') && 'hidden',
    ...SWITCHED.map((part) => !show[part] && `no-${part}`),
    show.bpm && 'has-bpm',
    // The boxes leave the strip beside the card its room.
    viz.place === 'below' && viz.style !== 'off' && 'has-strip',
  ];
  w.className = classes.filter(Boolean).join(' ');
  w.dataset['row'] = anchor.charAt(0);
  w.dataset['column'] = anchor.charAt(1);
}

/**
 * The stream's picture lies outside the page, so that the card's glass has only what the overlay draws there itself to
 * blur. Where that is next to nothing the blur would cost the stream a lot for no sight.
 */
const hasBackdrop = ({ viz }: OverlayDesign) =>
  viz.style !== 'off' && (viz.place === 'screen' || viz.place === 'behind');

function drawGround(design: OverlayDesign): void {
  const { bg, bgColor, bgColor2, bgOpacity } = design.theme;
  const first = css(rgbOf(bgColor), bgOpacity);
  const background =
    bg === 'none'
      ? 'transparent'
      : bg === 'gradient'
        ? `linear-gradient(120deg, ${first}, ${css(rgbOf(bgColor2), bgOpacity)})`
        : first;
  for (const ground of [cardBg, ...document.querySelectorAll<HTMLElement>('.ground')]) {
    ground.style.background = background;
    ground.style.backdropFilter = bg === 'glass' && hasBackdrop(design) ? BLUR : 'none';
    ground.classList.toggle('bare', bg === 'none');
  }
}

function place({ layout, anchor, margin }: OverlayDesign): void {
  const [row, column] = anchor || 'bl';
  const isStretched = layout === 'bar' && (row === 't' || row === 'b');
  const edge = `${margin}px`;
  const isMiddle = row !== 't' && row !== 'b';
  const isCentered = column !== 'l' && column !== 'r';
  assign(w.style, {
    top: row === 't' ? edge : isMiddle ? '50%' : '',
    bottom: row === 'b' ? edge : '',
    left: column === 'l' || isStretched ? edge : isCentered ? '50%' : '',
    right: column === 'r' || isStretched ? edge : '',
    transformOrigin: `${SIDES[column ?? ''] ?? 'center'} ${SIDES[row ?? ''] ?? 'center'}`,
  });
  placement.x = isCentered && !isStretched ? '-50%' : '0px';
  placement.y = isMiddle ? '-50%' : '0px';
}

export function applyCfg(given?: unknown): void {
  const design = readDesign(given);
  const { theme, anim } = design;
  overlay.design = design;
  switchParts(design);
  root.classList.toggle('upper', theme.upper);
  const change = CHANGES.includes(anim.change) ? anim.change : 'fade';
  const variables = {
    '--font': useFont(theme.font),
    '--radius': `${Math.trunc(theme.radius)}px`,
    '--text': theme.textColor ? hexOf(theme.textColor) : '#ffffff',
    '--out': `${change}-out`,
    '--in': `${change}-in`,
    '--text-shadow': theme.shadow ? TEXT_SHADOW : 'none',
    '--box-border': theme.border ? `1.5px solid ${hexOf(theme.accent || '#00d9ff')}` : 'none',
  };
  for (const [name, value] of Object.entries(variables)) root.style.setProperty(name, value);
  byId('labelT').textContent = design.labelText;
  drawGround(design);
  place(design);
  w.hidden = isVizAlone();
  updateColorsStatic();
  fitMarquee();
  renderSr();
}
