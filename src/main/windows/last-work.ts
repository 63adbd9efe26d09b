/** Holds a window that is being closed, or the end of the session, until its page has finished what must not be cut off. */
import { app, type BrowserWindow } from 'electron';
import type { MainPageFunctions } from '../../shared/called-functions';
import { wait } from '../../shared/wait';
import { safeExec } from '../page-bridge';

type LastWork = Extract<keyof MainPageFunctions, 'endBroadcast' | 'darkenLights'>;

/** In milliseconds: neither shall the program stay behind a hidden window, nor Windows wait for long. */
const LONGEST_END = 2000;

const workOf = new WeakMap<BrowserWindow, Set<LastWork>>();
let isQuitting = false;

export function startLastWork(): void {
  app.on('before-quit', () => {
    isQuitting = true;
  });
}

/** The second time the window closes in any case. */
async function finish(window: BrowserWindow, work: Set<LastWork>): Promise<void> {
  const names = [...work];
  work.clear();
  const tooLong = wait(LONGEST_END);
  await Promise.race([Promise.all(names.map((name) => safeExec(window, name))), tooLong]);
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
  window.on('close', async (event) => {
    if (work.size === 0) return;
    event.preventDefault();
    window.hide();
    await finish(window, work);
    if (isQuitting) app.quit();
    else if (!window.isDestroyed()) window.close();
  });
  // The window stays in sight: Windows waits for no program without one.
  window.on('query-session-end', async (event) => {
    if (work.size === 0) return;
    event.preventDefault();
    await finish(window, work);
    app.quit();
  });
}
