/** Draws markup only where it has changed, so that what stands there keeps its pictures, its scrolling and the keyboard. */
import { type Markup, render } from './markup';
import { isPressed, whenReleased } from './press';

const drawn = new WeakMap<Element, string>();

export function redraw(element: Element, markup: Markup): void {
  if (drawn.get(element) === markup.text) return;
  drawn.set(element, markup.text);
  const hadKeyboard = element.contains(document.activeElement);
  render(element, markup);
  // Lists and menus go on from where they were.
  if (hadKeyboard && element instanceof HTMLElement) element.focus({ preventScroll: true });
}

/**
 * The same for buttons that a poll draws anew while the user is at them: a press still gets its click, and the keyboard
 * stays at its button.
 */
export function redrawButtons(element: Element, draw: () => Markup): void {
  if (isPressed(element)) {
    whenReleased(() => redrawButtons(element, draw));
    return;
  }
  const { activeElement } = document;
  const action = element.contains(activeElement) && activeElement?.getAttribute('data-click');
  redraw(element, draw());
  if (!action || activeElement?.isConnected) return;
  const same = element.querySelector<HTMLElement>(`[data-click="${CSS.escape(action)}"]`);
  same?.focus({ preventScroll: true });
}

/** The same for a text that is told many times a second. */
export function redrawText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
