/** Draws markup only where it has changed, so that what stands there keeps its pictures, its scrolling and the keyboard. */
import { create, type Markup, render } from './markup';
import { isPressed, whenReleased } from './press';

const drawn = new WeakMap<Element, string>();

interface Place {
  /** What the button does, as a selector. */
  action: string;
  /** Which of the buttons that do so it is. */
  index: number;
}

const buttonsFor = (region: Element, action: string) =>
  [region, ...region.querySelectorAll(action)].filter((element) => element.matches(action));

/** The place of the keyboard, if that is at a button there. */
function focusedPlace(region: Element): Place | undefined {
  const { activeElement } = document;
  const name = activeElement && region.contains(activeElement) && activeElement.getAttribute('data-click');
  if (!name) return undefined;
  const action = `[data-click="${CSS.escape(name)}"]`;
  return { action, index: buttonsFor(region, action).indexOf(activeElement) };
}

/** Gives the keyboard back to the button that does the same. */
function focusPlace(region: Element, place: Place | undefined): void {
  if (!place) return;
  const same = buttonsFor(region, place.action);
  const button = same[place.index] ?? same.at(-1);
  if (button instanceof HTMLElement) button.focus({ preventScroll: true });
}

export function redraw(element: Element, markup: Markup): void {
  if (drawn.get(element) === markup.text) return;
  drawn.set(element, markup.text);
  const hadKeyboard = element.contains(document.activeElement);
  const place = focusedPlace(element);
  render(element, markup);
  if (!hadKeyboard || !(element instanceof HTMLElement)) return;
  // Lists and menus go on from where they were; what can't take the keyboard itself leaves it at the button.
  element.focus({ preventScroll: true });
  if (document.activeElement !== element) focusPlace(element, place);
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
  const place = focusedPlace(region);
  const parts = draw().filter((part) => part !== false);
  for (const [index, markup] of parts.entries()) {
    const former = region.children[index];
    if (former && drawn.get(former) === markup.text) continue;
    const part = create(markup);
    drawn.set(part, markup.text);
    if (former) former.replaceWith(part);
    else region.append(part);
  }
  for (const rest of [...region.children].slice(parts.length)) rest.remove();
  // It may stand in another part now.
  if (!region.contains(document.activeElement)) focusPlace(region, place);
}

/** The same for a text that is told many times a second. It stays the same node, or the elements beside it are styled anew. */
export function redrawText(element: Element, text: string): void {
  if (element.textContent === text) return;
  const { firstChild } = element;
  if (text && firstChild instanceof Text && firstChild === element.lastChild) firstChild.data = text;
  else element.textContent = text;
}

/** The same for whether an element shows: written again, the same value has the page styled anew. */
export function redrawHidden(element: HTMLElement, isHidden: boolean): void {
  if (element.hidden !== isHidden) element.hidden = isHidden;
}
