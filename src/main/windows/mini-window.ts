/** The mini-player window; the main window stays open behind it and keeps playing. */
import { type BrowserWindow, type Rectangle, screen } from 'electron';
import { safeSend } from '../page-bridge';
import { getMainWindow } from './main-window';
import { openPageWindow } from './page-window';

const MINI_WIDTH = 380;
const MINI_HEIGHT = 640;
const MARGIN = 16;

let miniWindow: BrowserWindow | null = null;
let isMiniMode = false;

export const getMiniWindow = (): BrowserWindow | null => miniWindow;

/** The bottom right corner of the display that the user works on. */
function corner({ x, y, width, height }: Rectangle): { x: number; y: number } {
  return { x: x + width - MINI_WIDTH - MARGIN, y: y + height - MINI_HEIGHT - MARGIN };
}

export function enterMiniPlayer(): void {
  if (isMiniMode || !getMainWindow()) return;
  isMiniMode = true;
  const { workArea } = screen.getDisplayNearestPoint(screen.getCursorScreenPoint());
  const window = openPageWindow(
    {
      width: MINI_WIDTH,
      height: MINI_HEIGHT,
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
  window.webContents.once('did-finish-load', () => safeSend(getMainWindow(), 'onMiniWindowOpened'));
}

export function exitMiniPlayer(): void {
  if (!isMiniMode) return;
  isMiniMode = false;
  const window = miniWindow;
  miniWindow = null;
  window?.close();
  getMainWindow()?.show();
}
