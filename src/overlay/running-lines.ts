/** Titles and artists that are longer than their place run through it. */
import { byId } from '../page/ui/markup/elements';
import { overlay } from './overlay-state';

const LEEWAY = 2;
const SHORTEST_PASS = 8;
const PIXELS_PER_SECOND = 35;

export const lines = { title: byId('title'), artist: byId('artist') };

const paddingOf = (element: HTMLElement) => {
  const { paddingLeft, paddingRight } = getComputedStyle(element);
  return Number.parseFloat(paddingLeft) + Number.parseFloat(paddingRight) || 0;
};

/** One that runs already goes on where it is. */
export function fitMarquee(): void {
  const { marquee, layout } = overlay.design;
  for (const line of Object.values(lines)) {
    const [text, copy] = line.children;
    if (!(text instanceof HTMLElement)) continue;
    const width = text.offsetWidth - paddingOf(text);
    const isLong = width > line.clientWidth - paddingOf(line) + LEEWAY;
    const runs = marquee && layout !== 'pill' && isLong;
    if (runs) line.style.setProperty('--pass', `${Math.max(SHORTEST_PASS, width / PIXELS_PER_SECOND)}s`);
    line.classList.toggle('run', runs);
    if (!runs) copy?.remove();
    else if (!copy) line.append(text.cloneNode(true));
  }
}

export function fitSoon(): void {
  requestAnimationFrame(fitMarquee);
}
