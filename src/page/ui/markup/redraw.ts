/** Draws markup only where it has changed, so that what stands there keeps its pictures, its scrolling and the keyboard. */
import { type Markup, render } from './markup';

const drawn = new WeakMap<Element, string>();

export function redraw(element: Element, markup: Markup): void {
  if (drawn.get(element) === markup.text) return;
  drawn.set(element, markup.text);
  const hadKeyboard = element.contains(document.activeElement);
  render(element, markup);
  // Lists and menus go on from where they were.
  if (hadKeyboard && element instanceof HTMLElement) element.focus({ preventScroll: true });
}

/** The same for a text that is told many times a second. */
export function redrawText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
