/** Draws markup only where it has changed, so that what stands there keeps its pictures, its scrolling and the keyboard. */
import { create, type Markup, render } from './markup';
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

function replacePart(former: Element, part: Element): void {
  const { activeElement } = document;
  const action = former.contains(activeElement) && activeElement?.getAttribute('data-click');
  former.replaceWith(part);
  if (!action) return;
  const button = `[data-click="${CSS.escape(action)}"]`;
  const same = part.matches(button) ? part : part.querySelector(button);
  if (same instanceof HTMLElement) same.focus({ preventScroll: true });
}

/**
 * The same for what a poll draws anew while the user is at it, given as the elements of a region: only those that have
 * changed are replaced, a press still gets its click, and the keyboard stays at its button.
 */
export function redrawParts(region: Element, draw: () => readonly (Markup | false)[]): void {
  if (isPressed(region)) {
    whenReleased(() => redrawParts(region, draw));
    return;
  }
  const parts = draw().filter((part) => part !== false);
  for (const [index, markup] of parts.entries()) {
    const former = region.children[index];
    if (former && drawn.get(former) === markup.text) continue;
    const part = create(markup);
    drawn.set(part, markup.text);
    if (former) replacePart(former, part);
    else region.append(part);
  }
  for (const rest of [...region.children].slice(parts.length)) rest.remove();
}

/** The same for a text that is told many times a second. */
export function redrawText(element: Element, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
