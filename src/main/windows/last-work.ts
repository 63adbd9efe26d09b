/** Holds a window that is being closed until its page has finished what must not be cut off. */
import { app, type BrowserWindow } from 'electron';
import type { MainPageFunctions } from '../../shared/called-functions';
import { safeExec } from '../page-bridge';

type LastWork = Extract<keyof MainPageFunctions, 'endBroadcast' | 'darkenLights'>;

/** In milliseconds. The window is hidden by then, but the program shall not stay behind it. */
const LONGEST_END = 2000;

const workOf = new WeakMap<BrowserWindow, Set<LastWork>>();
let isQuitting = false;

export function startLastWork(): void {
  app.on('before-quit', () => {
    isQuitting = true;
  });
}

async function finish(window: BrowserWindow, work: LastWork[]): Promise<void> {
  window.hide();
  const tooLong = new Promise((resolve) => setTimeout(resolve, LONGEST_END));
  await Promise.race([Promise.all(work.map((name) => safeExec(window, name))), tooLong]);
  if (isQuitting) app.quit();
  else if (!window.isDestroyed()) window.close();
}

/** Says whether a function of the page has to run before its window may close. */
export function setLastWork(window: BrowserWindow | null, name: LastWork, isNeeded: boolean): void {
  if (!window) return;
  const known = workOf.get(window);
  const work = known ?? new Set();
  if (isNeeded) work.add(name);
  else work.delete(name);
  if (known) return;
  workOf.set(window, work);
  window.on('close', (event) => {
    // The second time it closes in any case.
    if (work.size === 0) return;
    event.preventDefault();
    const names = [...work];
    work.clear();
    void finish(window, names);
  });
}
