/** A window that shows the main page. It has the bridge, so it never shows anything else. */
import { BrowserWindow, type BrowserWindowConstructorOptions } from 'electron';
import { pageSettings, SETTINGS_ARGUMENT } from '../../shared/settings';
import { settings } from '../main-settings';
import { isMainPage, mainPageFile, preloadFile } from '../pages';
import { openExternalSafe } from '../system/open-external';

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
  // Whoever cares about a failed load listens to the window's own event.
  window.loadFile(mainPageFile, { query }).catch(() => {});
  return window;
}
