/** The main process's end of the bridge: services answer asks and hear tells here, and push to windows. */
import { BrowserWindow, type IpcMainEvent, type IpcMainInvokeEvent, ipcMain } from 'electron';
import {
  type AskName,
  type BridgeAnswer,
  type BridgeArgs,
  bridgeTable,
  type ListenerName,
  type TellName,
} from '../shared/bridge';
import type { CalledFunctions } from '../shared/called-functions';
import { isMainPage } from './pages';

/** A frame that navigated away, or a page that is not the program's own, gets no service. */
function fromOwnPage(event: IpcMainEvent | IpcMainInvokeEvent): boolean {
  return isMainPage(event.senderFrame?.url ?? '');
}

/** Answers an ask; when the handler fails, the page gets the member's neutral value instead of a failure. */
export function answer<N extends AskName>(
  name: N,
  handler: (args: BridgeArgs<N>) => BridgeAnswer<N> | Promise<BridgeAnswer<N>>,
): void {
  ipcMain.handle(name, async (event, ...args) => {
    if (!fromOwnPage(event)) return bridgeTable[name].neutral;
    try {
      return await handler(args as BridgeArgs<N>);
    } catch (failure) {
      console.warn(`[Kavoron] ${name}:`, failure);
      return bridgeTable[name].neutral;
    }
  });
}

/** Hears a tell, with the window that sent it where that can still be told; a handler's failure is written down. */
export function hear<N extends TellName>(
  name: N,
  handler: (args: BridgeArgs<N>, sender: BrowserWindow | null) => void,
): void {
  ipcMain.on(name, (event, ...args) => {
    if (!fromOwnPage(event)) return;
    try {
      handler(args as BridgeArgs<N>, BrowserWindow.fromWebContents(event.sender));
    } catch (failure) {
      console.warn(`[Kavoron] ${name}:`, failure);
    }
  });
}

/** A window can vanish at any time: closed by the user, or its page gone after a driver update. */
export function winAlive(window: BrowserWindow | null | undefined): window is BrowserWindow {
  try {
    return !!window && !window.isDestroyed() && !window.webContents.isDestroyed();
  } catch {
    return false;
  }
}

/** Pushes to a window's page, and says whether it could be sent. */
export function safeSend<N extends ListenerName>(
  window: BrowserWindow | null | undefined,
  name: N,
  ...args: BridgeArgs<N>
): boolean {
  if (!winAlive(window)) return false;
  try {
    window.webContents.send(name, ...args);
    return true;
  } catch {
    return false;
  }
}

/**
 * Calls a function that a page offers. The values travel as data, whatever texts they hold. Completes when
 * the function has, or couldn't be called.
 */
export async function safeExec<N extends keyof CalledFunctions>(
  window: BrowserWindow | null | undefined,
  name: N,
  ...args: Parameters<CalledFunctions[N]>
): Promise<void> {
  if (!winAlive(window)) return;
  try {
    await window.webContents.executeJavaScript(`${name}(...${JSON.stringify(args)})`);
  } catch {
    // The window is gone, or its page is broken: nobody misses the call.
  }
}
