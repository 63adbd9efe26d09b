/**
 * The floating panels: one backdrop dims the page behind them where the window is narrow, and a click on it closes
 * them all. A panel gets the event "shown" each time it opens.
 */

import { byId } from '../markup/elements';
import { openLayer } from './layers';

const openPanels = new Map<HTMLElement, { close: () => void; leaveLayer: () => void }>();

/** Opens or closes a panel; `close` is what Escape and the backdrop call, so it ends in `showPanel(panel, false)`. */
export function showPanel(panel: HTMLElement, show: false): void;
export function showPanel(panel: HTMLElement, show: boolean, close: () => void): void;
export function showPanel(panel: HTMLElement, show: boolean, close: () => void = () => {}): void {
  const open = openPanels.get(panel);
  if (show === Boolean(open)) return;
  panel.classList.toggle('show', show);
  if (open) {
    openPanels.delete(panel);
    open.leaveLayer();
  } else {
    openPanels.set(panel, { close, leaveLayer: openLayer(close, { level: 'panel', element: panel }) });
    panel.dispatchEvent(new Event('shown'));
  }
  syncPageModalBackdrop();
}

export function closeAllPagePanels(): void {
  for (const { close } of [...openPanels.values()]) close();
}

/** Shows the backdrop exactly while a panel is open. */
function syncPageModalBackdrop(): void {
  byId('pageModalBackdrop').classList.toggle('show', openPanels.size > 0);
}

export function startPanels(): void {
  byId('pageModalBackdrop').addEventListener('click', closeAllPagePanels);
}
