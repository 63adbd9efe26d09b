/** Figures that are clicked say something in a speech bubble. */
import './figures.css';
import { t } from '../../core/text';
import { create, html } from '../../ui/markup/markup';
import { SAYINGS } from './sayings';
import { shownSeason } from './season-look';

const FIGURES = '.sd-click, .season-figure';
const SHOWN = 3600;
const MARGIN = 12;
const WIDTH = 260;
/** Above a figure that is higher up there is no room. */
const LEAST_ROOM = 90;

let last = -1;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Never the same one twice in a row. */
function nextSaying(): string {
  const sayings = SAYINGS[shownSeason() ?? 'halloween'];
  const chosen = Math.floor(Math.random() * sayings.length);
  last = chosen === last ? (chosen + 1) % sayings.length : chosen;
  return sayings[last] ?? '';
}

function say(x: number, y: number): void {
  const bubble =
    document.getElementById('seasonBubble') ?? create(html`<div id="seasonBubble" role="status"></div>`);
  document.body.append(bubble);
  bubble.textContent = t(nextSaying());

  const width = Math.min(WIDTH, innerWidth - 2 * MARGIN);
  const left = Math.max(MARGIN, Math.min(innerWidth - width - MARGIN, x - width / 2));
  const isBelow = y < LEAST_ROOM;
  const { style, classList } = bubble;
  style.width = `${width}px`;
  style.left = `${left}px`;
  style.top = isBelow ? `${y + 26}px` : '';
  style.bottom = isBelow ? '' : `${innerHeight - y + 14}px`;
  style.setProperty('--pointer', `${Math.max(14, Math.min(width - 14, x - left))}px`);
  classList.toggle('below', isBelow);
  classList.add('show');
  clearTimeout(hiding);
  hiding = setTimeout(() => classList.remove('show'), SHOWN);
}

function bounce(figure: Element): void {
  figure.classList.remove('bounce');
  // Otherwise the browser would see no change, and not start anew.
  void figure.getBoundingClientRect();
  figure.classList.add('bounce');
}

function answer(event: MouseEvent): void {
  const figure = event.target instanceof Element && event.target.closest(FIGURES);
  if (!figure || !shownSeason()) return;
  // The panel or dialog in which it sits hears nothing of it, and keeps the keyboard where it is.
  event.preventDefault();
  event.stopImmediatePropagation();
  if (event.type !== 'click') return;
  const { left, width, top } = figure.getBoundingClientRect();
  say(left + width / 2, top);
  if (figure.matches('.sd-click')) bounce(figure);
}

export function startFigures(): void {
  document.addEventListener('mousedown', answer, true);
  document.addEventListener('click', answer, true);
}
