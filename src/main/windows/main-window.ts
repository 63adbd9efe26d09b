/** The main window: hidden until its page has loaded the library, then shown in place of the loading screen. */
import { app, type BrowserWindow } from 'electron';
import { hear, safeExec, safeSend, winAlive } from '../page-bridge';
import { iconFile } from '../pages';
import { bringForward, openPageWindow } from './page-window';
import { closeSplash, finishSplash } from './splash-window';

let mainWindow: BrowserWindow | null = null;
let mainShown = false;
/** A jam to join that the page could not be told yet. */
let pendingJoinCode: string | null = null;

export const getMainWindow = (): BrowserWindow | null => mainWindow;

const closeListeners = new Set<() => void>();

/** Calls back when the main window has closed, and its music with it. */
export function onMainWindowClosed(listener: () => void): void {
  closeListeners.add(listener);
}

function createMainWindow(): void {
  const window = openPageWindow({
    show: false,
    width: 1280,
    height: 820,
    // Narrower, the page would drop its sidebar and top bar.
    minWidth: 900,
    minHeight: 580,
    icon: iconFile,
    // Music goes on while the window is hidden; transitions would stutter at a hidden page's pace.
    webPreferences: { backgroundThrottling: false },
  });
  mainWindow = window;
  mainShown = false;

  const tellSeen = () => safeExec(window, 'setWindowSeen', window.isVisible() && !window.isMinimized());
  window.on('show', tellSeen).on('restore', tellSeen).on('hide', tellSeen).on('minimize', tellSeen);
  // From the taskbar back to the full screen, a window isn't "restored".
  window.on('enter-full-screen', tellSeen);

  // Whatever happens to the page, the program doesn't stay invisible.
  const showLater = (delay: number) => setTimeout(() => showMain(window), delay);
  window.webContents.once('did-finish-load', () => showLater(15_000));
  window.webContents.on('did-fail-load', () => showLater(500));
  window.webContents.on('did-stop-loading', () => {
    if (!mainShown) return;
    deliverJoinCode(window);
    // A page that is loaded anew, as after a crash, can't know.
    void tellSeen();
  });
  window.on('closed', () => {
    if (mainWindow !== window) return;
    mainWindow = null;
    closeSplash();
    for (const listener of closeListeners) listener();
  });
}

function showMain(window: BrowserWindow): void {
  if (mainShown || window !== mainWindow) return;
  mainShown = true;
  closeSplash();
  if (!winAlive(window)) return;
  window.show();
  deliverJoinCode(window);
}

/** A page that is still loading doesn't listen yet. */
function deliverJoinCode(window: BrowserWindow): void {
  if (!pendingJoinCode || !winAlive(window) || window.webContents.isLoadingMainFrame()) return;
  safeSend(window, 'onJamJoinCode', pendingJoinCode);
  pendingJoinCode = null;
}

/** Brings the main window forward, and has its page join the jam as soon as it shows and listens. */
export function joinJam(code: string): void {
  pendingJoinCode = code;
  if (!winAlive(mainWindow)) return;
  bringForward(mainWindow);
  deliverJoinCode(mainWindow);
}

export function startMainWindow(): void {
  hear('appReady', async () => {
    const window = mainWindow;
    if (!window || mainShown) return;
    setTimeout(() => showMain(window), 6_000);
    await finishSplash();
    showMain(window);
  });
  createMainWindow();
  // The program may run on without it: on macOS, or by another window, which may be minimised and without a button in the
  // taskbar.
  const reopen = () => {
    if (!mainWindow) createMainWindow();
  };
  app.on('second-instance', reopen);
  // macOS: the program was chosen in the dock, or a link opened with it.
  app.on('activate', reopen);
  app.on('open-url', reopen);
}
