/** The search of the sidebar that shows icons only: a button that unfolds into a floating field. */

import { page, provide } from '../../core/page';
import { byId } from '../../ui/markup/elements';
import { openLayer } from '../../ui/overlays/layers';

declare module '../../core/page' {
  interface PageOperations {
    handleCompactSearchClick(event: Event): void;
  }
}

const OPEN = 'compact-search-open';
/**
 * Set while the field is unfolded; takes its layer away again.
 */
let leaveLayer: (() => void) | undefined;

/**
 * Also runs at each click outside the box while nothing is open; then there is no class to remove
 * and no layer to leave.
 */
export function closeCompactSearch(): void {
  document.body.classList.remove(OPEN);
  leaveLayer?.();
  leaveLayer = undefined;
}

provide(page, {
  handleCompactSearchClick() {
    const { classList, dataset } = document.body;
    // A further click in the open field must not open a second layer, which would overwrite the
    // first one's way out.
    if (dataset['sidebar'] !== 'compact' || classList.contains(OPEN)) return;
    classList.add(OPEN);
    leaveLayer = openLayer(closeCompactSearch);
    byId('sidebarQuery').focus();
  },
});

export function startCompactSearch(): void {
  const box = byId('sidebarSearchBox');
  box.addEventListener('click', (event) => page.handleCompactSearchClick(event));
  document.addEventListener('click', ({ target }) => {
    // The click that opens the field bubbles up to here as well; without `contains` it would close
    // at once.
    if (target instanceof Node && !box.contains(target)) closeCompactSearch();
  });
}
