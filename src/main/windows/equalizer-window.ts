/** The equalizer in a window of its own, at most one. */
import type { BrowserWindow } from 'electron';
import { getMainWindow } from './main-window';
import { bringForward, openPageWindow } from './page-window';

let eqWindow: BrowserWindow | null = null;

export const getEqualizerWindow = (): BrowserWindow | null => eqWindow;

export function openEqualizerWindow(): void {
  if (eqWindow) {
    bringForward(eqWindow);
    return;
  }
  const main = getMainWindow()?.getBounds();
  const window = openPageWindow(
    {
      width: 760,
      height: 640,
      minWidth: 600,
      minHeight: 540,
      ...(main && { x: main.x + 40, y: main.y + 60 }),
    },
    { equalizerWindow: '1' },
  );
  eqWindow = window;
  window.on('closed', () => {
    if (eqWindow === window) eqWindow = null;
  });
}
