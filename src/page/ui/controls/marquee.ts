/** Titles that run when they don't fit. */
import './marquee.css';
import { stripExt } from '../../../shared/track-name';
import { isolated } from '../../core/text';
import { html, render } from '../markup/markup';

/** Pixels that a title may be too long before it runs. */
const LEEWAY = 4;
const SHORTEST_CYCLE = 6;
const PIXELS_PER_SECOND = 40;
const GAP = '\u00a0'.repeat(8);

function fitTitle(element: HTMLElement): void {
  const text = element.dataset['currentText'] ?? '';
  const inner = element.firstElementChild;
  if (!(inner instanceof HTMLElement)) return;
  element.classList.remove('marquee-active');
  inner.textContent = text;
  if (inner.offsetWidth <= element.clientWidth + LEEWAY) return;
  inner.textContent = `${isolated(text)}${GAP}${isolated(text)}`;
  inner.style.animationDuration = `${Math.max(SHORTEST_CYCLE, inner.offsetWidth / PIXELS_PER_SECOND)}s`;
  element.classList.add('marquee-active');
}

/** Reports each element once before the next frame, and then whenever its width changes. */
const resizes = new ResizeObserver((entries) => {
  for (const { target } of entries) if (target instanceof HTMLElement) fitTitle(target);
});

/** Shows a track's name or any other title; the same one again leaves the motion alone. */
export function applyMarqueeTitle(element: HTMLElement, name: string): void {
  const text = stripExt(name);
  if (element.dataset['currentText'] === text) return;
  element.dataset['currentText'] = text;
  element.classList.add('marquee');
  element.classList.remove('marquee-active');
  render(element, html`<span class="marquee-inner">${text}</span>`);
  resizes.unobserve(element);
  resizes.observe(element);
}
