/**
 * The keyboard in a long list: Tab stops once, at the row where the keyboard was last; arrow keys, Home and End move
 * from row to row and along a row's buttons, Enter is a click on the row. Where several stand side by side, as tiles do,
 * their buttons are stops on the way to the next one.
 */
import type { GrowingList } from './growing-list';

export function walkWithKeys(
  container: HTMLElement,
  list: GrowingList,
  count: () => number,
  columns: () => number = () => 1,
): void {
  let last = 0;
  /** In a list without rows nobody would see where the keyboard is. */
  const becomeStop = () => {
    container.tabIndex = count() > 0 ? 0 : -1;
  };
  becomeStop();
  new MutationObserver(() => {
    if (!container.contains(document.activeElement)) becomeStop();
  }).observe(container, { childList: true });

  container.addEventListener('focusin', ({ target }) => {
    if (target !== container) {
      last = list.indexOf(document.activeElement);
      // Shift and Tab leave the list instead of coming back to it.
      container.tabIndex = -1;
    } else if (container.matches(':focus-visible')) list.reach(Math.min(last, count() - 1))?.focus();
  });
  container.addEventListener('focusout', ({ relatedTarget }) => {
    if (!(relatedTarget instanceof Node && container.contains(relatedTarget))) becomeStop();
  });

  container.addEventListener('keydown', (event) => {
    const { target, key } = event;
    const index = target instanceof Element ? list.indexOf(target) : -1;
    const row = list.reach(index);
    if (!row || !(target instanceof HTMLElement) || event.defaultPrevented) return;
    if (event.altKey || event.ctrlKey || event.metaKey || event.shiftKey || target.matches('input')) return;

    const across = columns();
    const rows: Record<string, number> = {
      ArrowUp: index - across,
      ArrowDown: index + across,
      Home: 0,
      End: count() - 1,
    };
    const along = [row, ...row.querySelectorAll('button')];
    const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1 };
    const step = steps[key];
    if (key in rows) list.reach(rows[key] ?? 0)?.focus();
    else if (step) {
      const beside = across > 1 ? list.reach(index + step) : undefined;
      (along[along.indexOf(target) + step] ?? beside)?.focus();
    } else if (key === 'Enter' && target === row) row.click();
    else return;
    event.preventDefault();
  });
}
