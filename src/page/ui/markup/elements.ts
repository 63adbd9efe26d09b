/** Finds elements by id, with the type that the caller relies on. */

type ElementClass<E extends HTMLElement> = new () => E;

/** An element of the page's own markup; it is a mistake of the program when it is missing. */
export function byId(id: string): HTMLElement;
export function byId<E extends HTMLElement>(id: string, type: ElementClass<E>): E;
export function byId(id: string, type: ElementClass<HTMLElement> = HTMLElement): HTMLElement {
  const element = document.getElementById(id);
  if (!(element instanceof type)) throw new Error(`The page has no ${type.name} "${id}"`);
  return element;
}
