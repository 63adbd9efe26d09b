/**
 * Whether anybody can see the window. The main window keeps its full pace while it is hidden, so the browser says of its
 * page that it shows; there the main process tells.
 */
import type { MainPageFunctions } from '../../shared/called-functions';

declare global {
  interface Window extends Partial<MainPageFunctions> {}
}

const { classList } = document.documentElement;
const listeners = new Set<() => void>();

export const isSeen = () => !document.hidden && !classList.contains('unseen');

/** Calls back when the window has come into view or gone out of it; the result ends that. */
export function onSeenChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function tell(): void {
  for (const listener of listeners) listener();
}
document.addEventListener('visibilitychange', tell);

export function startSeen(): void {
  window.setWindowSeen = (seen) => {
    classList.toggle('unseen', !seen);
    tell();
  };
}
