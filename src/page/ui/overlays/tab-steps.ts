/** The Tab key in a region that it doesn't leave: behind the last stop comes the first one. */

const STOPS = 'a[href], button, input, select, textarea, summary, [tabindex], [contenteditable]';

function stopsOf(region: HTMLElement): HTMLElement[] {
  return [...region.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) =>
      !stop.matches(':disabled, [tabindex="-1"]') && stop.checkVisibility({ visibilityProperty: true }),
  );
}

/** Does what is left to do: from one stop to the next the browser goes by itself. */
export function stepWithin(region: HTMLElement, event: KeyboardEvent): void {
  const stops = stopsOf(region);
  if (event.shiftKey) stops.reverse();
  const { activeElement } = document;
  const isBetween = region.contains(activeElement) && activeElement !== region;
  if (isBetween && activeElement !== stops.at(-1)) return;
  event.preventDefault();
  (stops[0] ?? region).focus();
}
