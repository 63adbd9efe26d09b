/** Titles and artists that are longer than their place run through it. */
import { byId } from '../page/ui/markup/elements';
import { overlay } from './overlay-state';

const LEEWAY = 2;
const SHORTEST_PASS = 8;
const PIXELS_PER_SECOND = 35;

export const lines = { title: byId('title'), artist: byId('artist') };

export function fitMarquee(): void {
  const { marquee, layout } = overlay.design;
  for (const line of Object.values(lines)) {
    const [text, ...copies] = line.children;
    for (const copy of copies) copy.remove();
    line.classList.remove('run');
    if (!(text instanceof HTMLElement) || !marquee || layout === 'pill') continue;
    const width = text.offsetWidth;
    if (width <= line.clientWidth + LEEWAY) continue;
    line.classList.add('run');
    line.style.setProperty('--pass', `${Math.max(SHORTEST_PASS, width / PIXELS_PER_SECOND)}s`);
    line.append(text.cloneNode(true));
  }
}

export function fitSoon(): void {
  requestAnimationFrame(fitMarquee);
}
