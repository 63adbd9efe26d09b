/** What hangs and sits in open panels and dialogs during a season. */
import './decorations.css';
import type { Season } from '../../../shared/season';
import { append, html, type Markup } from '../../ui/markup/markup';

/** All of them lie directly in the body, or in a layer that does. */
const BOXES = '.page-modal.show, #designStudio, #modalOverlay.show > .modal-box, #pfEdit > .box, #pfPop';
/** A box that opens gets its decoration a moment later, so as not to hold its first picture up. */
const DELAY = 120;

const CONFETTI = ['#ffc94a', '#ff5f7e', '#7cf2ff', '#b48cff', '#7dff9a'];
/** Left, top and angle of each strip. */
const STRIPS = [
  [5, 6, 20],
  [17, 3, -35],
  [30, 6, 60],
  [42, 3, 10],
  [52, 8, -50],
  [62, 4, 25],
  [4, 18, -70],
  [9, 26, 45],
  [3, 33, 75],
  [8, 42, -25],
] as const;

const web = () => html`<svg class="sd-web" viewBox="0 0 56 56">
  <path d="M0 0 56 8M0 0 46 28M0 0 28 46M0 0 8 56" />
  <path d="M18 2.6Q15 7 14.8 9Q10 10 9 14.8Q7 15 2.6 18M33 4.7Q28 11 27 16.4Q19 19 16.4 27Q11 28 4.7 33M48 6.9Q41 16 39.5 24Q28 28 24 39.5Q16 41 6.9 48" />
</svg>`;

let snowEdges = 0;

/** A snowy edge whose icicles differ, repeated along the whole width. */
function snowEdge(): Markup {
  // A pattern in a box that is closed draws nothing, so each edge has its own.
  const pattern = `sdSnow${++snowEdges}`;
  return html`<svg class="sd-snow" width="100%" height="18">
  <defs><pattern id="${pattern}" width="120" height="18" patternUnits="userSpaceOnUse">
    <path d="M0 0H120V5Q117 9 112 7L110 14 108 7Q100 9 94 6Q88 10 82 7L79.5 17 77 7Q68 8 63 5Q56 10 49 7L47 13 45 7Q38 9 32 6Q26 9 20 7L17.5 16 15 7Q6 9 0 5Z" />
  </pattern></defs>
  <rect width="100%" height="18" fill="url(#${pattern})" />
</svg>`;
}

const confetti = () =>
  html`<svg class="sd-confetti" viewBox="0 0 70 46">${STRIPS.map(
    ([x, y, angle], index) =>
      html`<rect x="${x}" y="${y}" width="7" height="3" rx="1" fill="${CONFETTI[index % CONFETTI.length]}" transform="rotate(${angle} ${x} ${y})" />`,
  )}</svg>`;

const flowers = () => html`<span class="sd-flowers">🌷🌼🌸</span>`;

/** The corner or edge, what hangs from above with the seconds of a swing, and who sits at the bottom. */
const CONTENT: Readonly<
  Record<Season, readonly [corner: () => Markup, hanging: string, swing: number, sitting: string]>
> = {
  halloween: [web, '🕷️', 3.2, '🎃'],
  xmas: [snowEdge, '🔴', 3.6, '⛄'],
  silvester: [confetti, '⭐', 3.4, '🍾'],
  ostern: [flowers, '🥚', 3.2, '🐣'],
};

let season: Season | null = null;
let isWaiting = false;

function decorate(): void {
  isWaiting = false;
  if (!season) return;
  const [corner, hanging, swing, sitting] = CONTENT[season];
  for (const box of document.querySelectorAll(BOXES)) {
    if (box.querySelector(':scope > .sdeco')) continue;
    append(
      box,
      html`<div class="sdeco no-i18n" aria-hidden="true">${corner()}
        <span class="sd-thread" style="animation-duration:${swing}s"><b class="sd-click">${hanging}</b></span>
        <b class="sd-click sd-sitting">${sitting}</b></div>`,
    );
  }
}

/** Boxes open by their class or by coming into the body; some draw all that they hold anew. */
const observer = new MutationObserver(() => {
  watch();
  if (isWaiting) return;
  isWaiting = true;
  setTimeout(decorate, DELAY);
});

function watch(): void {
  observer.observe(document.body, { childList: true });
  for (const layer of document.body.children) {
    observer.observe(layer, { childList: true, attributeFilter: ['class'] });
  }
}

export function decorateFor(wanted: Season | null): void {
  if (wanted !== season) for (const former of document.querySelectorAll('.sdeco')) former.remove();
  season = wanted;
  observer.disconnect();
  if (!season) return;
  decorate();
  watch();
}
