/** The loading screen: its page has no bridge, so its functions are called from here. */
import { app, BrowserWindow } from 'electron';
import { hear, safeExec, winAlive } from '../page-bridge';
import { splashPageFile } from '../pages';

let splashWindow: BrowserWindow | null = null;

function createSplash(): void {
  const window = new BrowserWindow({
    title: 'Kavoron',
    width: 420,
    height: 520,
    useContentSize: true,
    resizable: false,
    frame: false,
    transparent: true,
    backgroundColor: '#00000000',
    alwaysOnTop: true,
  });
  splashWindow = window;
  const forget = () => {
    if (splashWindow === window) splashWindow = null;
  };
  window.on('closed', forget);
  window.webContents.on('render-process-gone', () => {
    forget();
    window.destroy();
  });
  window.loadFile(splashPageFile, { query: { v: app.getVersion() } }).catch(() => {});
}

/** Completes when the screen has played its end; at once when there is no screen any more. */
export async function finishSplash(): Promise<void> {
  await safeExec(splashWindow, 'finishSplash');
}

export function closeSplash(): void {
  const window = splashWindow;
  splashWindow = null;
  if (winAlive(window)) window.close();
}

export function startSplash(): void {
  hear('splashProgress', ([fraction, text, userName]) => {
    void safeExec(
      splashWindow,
      'setProgress',
      Number(fraction) || 0,
      String(text ?? ''),
      String(userName ?? ''),
    );
  });
  createSplash();
}
