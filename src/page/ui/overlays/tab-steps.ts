/** The Tab key in a region that it doesn't leave: behind the last stop comes the first one. */

const STOPS = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable]';

function stopsOf(region: HTMLElement): HTMLElement[] {
  return [...region.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) =>
      !stop.matches(':disabled, [tabindex="-1"]') && stop.checkVisibility({ visibilityProperty: true }),
  );
}

/** Stays where the keyboard was last, also when what had it has gone. */
const lastPlace = document.createRange();
document.addEventListener('focusin', ({ target }) => {
  if (target instanceof Element) lastPlace.selectNode(target);
});

/** Turns round at the region's ends, and comes in from outside; from one stop to the next the browser goes by itself. */
export function stepWithin(region: HTMLElement, event: KeyboardEvent): void {
  const { activeElement } = document;
  const stops = stopsOf(region);
  if (event.shiftKey) stops.reverse();
  const isInside = region.contains(activeElement) && !(event.shiftKey && activeElement === region);
  const way = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  // What has the keyboard may be no stop itself, such as a list's row.
  if (isInside && stops.some((stop) => activeElement && activeElement.compareDocumentPosition(stop) & way))
    return;
  event.preventDefault();
  const isAhead = (stop: HTMLElement) => lastPlace.comparePoint(stop, 0) === (event.shiftKey ? -1 : 1);
  const next = activeElement === document.body ? stops.find(isAhead) : undefined;
  (next ?? stops[0])?.focus();
}
