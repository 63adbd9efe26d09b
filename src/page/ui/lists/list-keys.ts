/**
 * The keyboard in a long list: Tab stops once, at the row where the keyboard was last; arrow keys, Home and End move
 * from row to row and along a row's buttons, Enter is a click on the row.
 */
import type { GrowingList } from './growing-list';

export function walkWithKeys(container: HTMLElement, list: GrowingList, count: () => number): void {
  let last = 0;
  container.tabIndex = 0;

  container.addEventListener('focusin', ({ target }) => {
    if (target !== container) {
      last = list.indexOf(document.activeElement);
      // Shift and Tab leave the list instead of coming back to it.
      container.tabIndex = -1;
    } else if (container.matches(':focus-visible')) list.reach(Math.min(last, count() - 1))?.focus();
  });
  container.addEventListener('focusout', ({ relatedTarget }) => {
    if (!(relatedTarget instanceof Node && container.contains(relatedTarget))) container.tabIndex = 0;
  });

  container.addEventListener('keydown', (event) => {
    const { target, key } = event;
    const index = target instanceof Element ? list.indexOf(target) : -1;
    const row = list.reach(index);
    if (!row || !(target instanceof HTMLElement) || event.defaultPrevented) return;
    if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey || target.matches('input')) return;

    const rows: Record<string, number> = {
      ArrowUp: index - 1,
      ArrowDown: index + 1,
      Home: 0,
      End: count() - 1,
    };
    const along = [row, ...row.querySelectorAll('button')];
    const stops: Record<string, number> = {
      ArrowLeft: along.indexOf(target) - 1,
      ArrowRight: along.indexOf(target) + 1,
    };
    if (key in rows) list.reach(rows[key] ?? 0)?.focus();
    else if (key in stops) along[stops[key] ?? 0]?.focus();
    else if (key === 'Enter' && target === row) row.click();
    else return;
    event.preventDefault();
  });
}
