/**
 * Holds a window that is being closed until its page has done what nobody can do afterwards: the server learns that a
 * broadcast has ended, and stage lights go dark, which would otherwise keep what they last showed.
 */
import { app, type BrowserWindow } from 'electron';
import { hear, safeExec } from '../page-bridge';

type Work = 'endBroadcast' | 'darkenLights';

/** In milliseconds. The window is hidden by then, but the program shall not stay behind it. */
const LONGEST_WORK = 2000;

const waiting = new WeakMap<BrowserWindow, Set<Work>>();
let isQuitting = false;

async function finish(window: BrowserWindow, works: readonly Work[]): Promise<void> {
  window.hide();
  const tooLong = new Promise((resolve) => setTimeout(resolve, LONGEST_WORK));
  await Promise.race([Promise.all(works.map((work) => safeExec(window, work))), tooLong]);
  if (isQuitting) app.quit();
  else if (!window.isDestroyed()) window.close();
}

function worksOf(window: BrowserWindow): Set<Work> {
  const known = waiting.get(window);
  if (known) return known;
  const works = new Set<Work>();
  waiting.set(window, works);
  window.on('close', (event) => {
    // The second time it closes in any case.
    if (works.size === 0) return;
    event.preventDefault();
    void finish(window, [...works]);
    works.clear();
  });
  return works;
}

function note(work: Work, isNeeded: boolean, window: BrowserWindow | null): void {
  if (!window) return;
  if (isNeeded) worksOf(window).add(work);
  else worksOf(window).delete(work);
}

export function startLastWork(): void {
  app.on('before-quit', () => {
    isQuitting = true;
  });
  hear('setBroadcasting', ([isLive], window) => note('endBroadcast', isLive, window));
  hear('setLightsOn', ([areOn], window) => note('darkenLights', areOn, window));
}
