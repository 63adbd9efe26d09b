/** Holds a window that is being closed while its page is on air, until the server knows that the broadcast has ended. */
import { app, type BrowserWindow } from 'electron';
import { hear, safeExec } from '../page-bridge';

/** In milliseconds. The window is hidden by then, but the program shall not stay behind it. */
const LONGEST_END = 2000;

const onAir = new WeakSet<BrowserWindow>();
const known = new WeakSet<BrowserWindow>();
let isQuitting = false;

async function end(window: BrowserWindow): Promise<void> {
  window.hide();
  const tooLong = new Promise((resolve) => setTimeout(resolve, LONGEST_END));
  await Promise.race([safeExec(window, 'endBroadcast'), tooLong]);
  if (isQuitting) app.quit();
  else if (!window.isDestroyed()) window.close();
}

export function startBroadcastEnd(): void {
  app.on('before-quit', () => {
    isQuitting = true;
  });
  hear('setBroadcasting', ([isLive], window) => {
    if (!window) return;
    if (isLive) onAir.add(window);
    else onAir.delete(window);
    if (known.has(window)) return;
    known.add(window);
    window.on('close', (event) => {
      // The second time it closes in any case.
      if (!onAir.delete(window)) return;
      event.preventDefault();
      void end(window);
    });
  });
}
