/** The mini-player window; the main window stays open behind it and keeps playing. */
import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { safeSend } from '../page-bridge';
import { getMainWindow } from './main-window';
import { bringForward, openPageWindow } from './page-window';

const MINI_WIDTH = 380;
const MINI_HEIGHT = 640;
const MARGIN = 16;

let miniWindow: BrowserWindow | null = null;
let isMiniMode = false;

export const getMiniWindow = (): BrowserWindow | null => miniWindow;

/** The bottom right corner of the display that the user works on, which can be lower than the window would like. */
function corner(workArea: Rectangle): Rectangle {
  const height = Math.min(MINI_HEIGHT, workArea.height - 2 * MARGIN);
  const x = workArea.x + workArea.width - MINI_WIDTH - MARGIN;
  return { x, y: workArea.y + workArea.height - height - MARGIN, width: MINI_WIDTH, height };
}

export function enterMiniPlayer(): void {
  // Minimised, it has no button in the taskbar.
  if (isMiniMode) bringForward(miniWindow);
  if (isMiniMode || !getMainWindow()) return;
  isMiniMode = true;
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const window = openPageWindow(
    {
      minWidth: 300,
      minHeight: 150,
      maxWidth: 620,
      maxHeight: 1000,
      ...corner(workArea),
      skipTaskbar: true,
    },
    { miniPlayer: '1' },
  );
  miniWindow = window;
  window.on('closed', () => {
    if (miniWindow !== window) return;
    miniWindow = null;
    exitMiniPlayer();
  });
  // The main window answers with what plays, which an earlier page would miss.
  window.webContents.on('did-finish-load', () => safeSend(getMainWindow(), 'onMiniWindowOpened'));
}

export function exitMiniPlayer(): void {
  if (!isMiniMode) return;
  isMiniMode = false;
  const window = miniWindow;
  miniWindow = null;
  window?.close();
  getMainWindow()?.show();
}
