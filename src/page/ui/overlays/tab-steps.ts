/** The Tab key in a region that it doesn't leave: behind the last stop comes the first one. */

const STOPS = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable]';

function stopsOf(region: HTMLElement): HTMLElement[] {
  return [...region.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) =>
      !stop.matches(':disabled, [tabindex="-1"]') && stop.checkVisibility({ visibilityProperty: true }),
  );
}

/** Turns round at the region's ends, and comes in from outside; from one stop to the next the browser goes by itself. */
export function stepWithin(region: HTMLElement, event: KeyboardEvent): void {
  const { activeElement } = document;
  const stops = stopsOf(region);
  if (event.shiftKey) stops.reverse();
  const isInside = region.contains(activeElement) && !(event.shiftKey && activeElement === region);
  if (isInside && activeElement !== stops.at(-1)) return;
  event.preventDefault();
  stops[0]?.focus();
}
