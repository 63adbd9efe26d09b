/** A window that shows the main page. It has the bridge, so it never shows anything else. */
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { pageSettings, SETTINGS_ARGUMENT } from '../../shared/settings';
import { settings } from '../main-settings';
import { winAlive } from '../page-bridge';
import { isMainPage, mainPageFile, preloadFile } from '../pages';
import { openExternalSafe } from '../system/open-external';

/** A page that crashes more often than this in a minute isn't loaded again. */
const MOST_CRASHES = 3;

function reviveCrashed(window: BrowserWindow): void {
  let crashes = 0;
  window.webContents.on('render-process-gone', () => {
    crashes++;
    setTimeout(() => crashes--, 60_000);
    // The engine is still busy with the end of the page.
    setImmediate(() => {
      if (!winAlive(window)) return;
      if (crashes <= MOST_CRASHES) window.webContents.reload();
      // Its buttons are gone with its page.
      else window.destroy();
    });
  });
}

/** Also out of the taskbar; a page can't do that to its own window. */
export function bringForward(window: BrowserWindow | null): void {
  if (!winAlive(window)) return;
  if (window.isMinimized()) window.restore();
  window.focus();
}

/** The page learns from the query which of the program's windows it is in. */
export function openPageWindow(
  { webPreferences, ...options }: BrowserWindowConstructorOptions,
  query: Record<string, string> = {},
): BrowserWindow {
  const window = new BrowserWindow({
    title: 'Kavoron',
    frame: false,
    useContentSize: true,
    backgroundColor: '#0A0B10',
    ...options,
    webPreferences: {
      preload: preloadFile,
      additionalArguments: [SETTINGS_ARGUMENT + JSON.stringify(pageSettings(settings))],
      ...webPreferences,
    },
  });
  window.webContents.setWindowOpenHandler(({ url }) => {
    openExternalSafe(url);
    return { action: 'deny' };
  });
  window.webContents.on('will-navigate', (event) => {
    if (isMainPage(event.url)) return;
    event.preventDefault();
    openExternalSafe(event.url);
  });
  reviveCrashed(window);
  // Whoever cares about a failed load listens to the window's own event.
  window.loadFile(mainPageFile, { query }).catch(() => {});
  return window;
}
