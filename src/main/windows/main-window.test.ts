import { pathToFileURL } from 'node:url';
import { ipcMain } from 'electron';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { mainPageFile } from '../pages';
import { getMainWindow, startMainWindow } from './main-window';
import { startSplash } from './splash-window';

vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events');
  class Contents extends EventEmitter {
    setWindowOpenHandler = () => {};
    isDestroyed = () => false;
    isLoadingMainFrame = () => false;
    send = () => {};
    executeJavaScript = () => new Promise(() => {});
  }
  class BrowserWindow extends EventEmitter {
    static fromWebContents = () => null;
    webContents = new Contents();
    isDestroyed = () => false;
    isVisible = () => false;
    isMinimized = () => false;
    loadFile = async () => {};
    show = vi.fn();
    close = () => this.emit('closed');
  }
  return { BrowserWindow, ipcMain: new EventEmitter(), app: { getVersion: () => '1.0.0', on() {} } };
});

const ready = () => ipcMain.emit('appReady', { senderFrame: { url: pathToFileURL(mainPageFile).href } });

beforeEach(() => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  ipcMain.removeAllListeners();
  startSplash();
  startMainWindow();
});

test.each<[string, number, () => void]>([
  ['has loaded, but never gets ready', 15_000, () => getMainWindow()?.webContents.emit('did-finish-load')],
  ['can not be loaded', 500, () => getMainWindow()?.webContents.emit('did-fail-load')],
  ['is ready, but the loading screen never ends', 6000, ready],
])('the window of a page that %s shows after %i ms', async (_, delay, happen) => {
  const show = vi.mocked(getMainWindow()?.show);
  happen();
  await vi.advanceTimersByTimeAsync(delay - 1);
  expect(show).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(show).toHaveBeenCalledOnce();
  ready();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(show).toHaveBeenCalledOnce();
});
