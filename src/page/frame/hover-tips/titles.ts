/**
 * Takes the `title` off elements, so that the system shows no tip of its own, and keeps its text as `data-tip`. What the
 * title told those who have the page read out stays with the element.
 */

/** Elements that have lost their title, with the attribute that now tells it. */
const taken = new WeakMap<HTMLElement, 'ariaLabel' | 'ariaDescription'>();

/** Whether it has a text that is read out: the number on an icon isn't. */
const isReadOut = (node: Node): boolean =>
  node instanceof Element
    ? node.ariaHidden !== 'true' && [...node.childNodes].some(isReadOut)
    : node.textContent?.trim() !== '';

function isNamed(element: HTMLElement): boolean {
  const labels = 'labels' in element && element.labels instanceof NodeList ? element.labels.length : 0;
  return labels > 0 || element.matches('[aria-label], [aria-labelledby], [alt]') || isReadOut(element);
}

export function takeTitle(element: HTMLElement): void {
  if (!element.hasAttribute('title')) return;
  const text = element.title;
  const known = taken.get(element);
  element.removeAttribute('title');
  if (text) element.dataset['tip'] = text;
  else if (known) delete element.dataset['tip'];
  if (!text && !known) return;
  const attribute = known ?? (isNamed(element) ? 'ariaDescription' : 'ariaLabel');
  taken.set(element, attribute);
  if (attribute === 'ariaLabel' || text !== element.ariaLabel) element[attribute] = text || null;
}

/** Also takes titles that come while the pointer is on an element, or after it once was; calls back with each. */
export function watchTitles(onTaken: (element: HTMLElement) => void): void {
  new MutationObserver((changes) => {
    for (const { target } of changes) {
      if (!(target instanceof HTMLElement) || !target.hasAttribute('title')) continue;
      if (!taken.has(target) && !target.matches(':hover')) continue;
      takeTitle(target);
      onTaken(target);
    }
  }).observe(document.body, { attributeFilter: ['title'], subtree: true });
}
