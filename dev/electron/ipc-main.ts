// Messages from pages: listeners and answering handlers by channel.
import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent, WebFrameMain } from 'electron';
import { CompleteEmitter, PreventableEvent } from './complete';
import type { Contents } from './contents';

type Handler = Parameters<IpcMain['handle']>[1];

/**
 * Messages count as sent by a main frame: the ids are constants, and both `receive` and `answer`
 * pass `sender.mainFrame`.
 */
class MessageEvent extends PreventableEvent {
  readonly type = 'frame';
  readonly frameId = 1;
  readonly processId = 1;
  readonly ports = [];

  constructor(
    readonly sender: Contents,
    readonly senderFrame: Pick<WebFrameMain, 'url' | 'origin'>,
  ) {
    super();
  }

  /**
   * Being an arrow function, it keeps its `this` when a listener takes `reply` off the event and
   * calls it later.
   */
  reply = (channel: string, ...args: unknown[]): void => this.sender.send(channel, ...args);
}

/**
 * Two paths share the channel names: `receive` emits to listeners and returns nothing, while
 * `answer` calls the one handler in the map and resolves with its result.
 */
class Ipc
  extends CompleteEmitter
  implements Pick<IpcMain, 'on' | 'once' | 'handle' | 'handleOnce' | 'removeHandler'>
{
  private readonly handlers = new Map<string, Handler>();

  handle(channel: string, handler: Handler): void {
    // Without this check, the map would silently replace the first handler.
    if (this.handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    this.handlers.set(channel, handler);
  }

  handleOnce(channel: string, handler: Handler): void {
    this.handle(channel, (event, ...args) => {
      // Removed before the handler runs, so that a second call is rejected even while the first is
      // still pending.
      this.removeHandler(channel);
      return handler(event, ...args);
    });
  }

  removeHandler(channel: string): void {
    this.handlers.delete(channel);
  }

  receive(sender: Contents, channel: string, args: unknown[]): void {
    const event = new MessageEvent(sender, sender.mainFrame);
    this.emit(channel, event as unknown as IpcMainEvent, ...args);
  }

  async answer(sender: Contents, channel: string, args: unknown[]): Promise<unknown> {
    const handler = this.handlers.get(channel);
    // In an async method this rejects the promise instead of throwing at the caller.
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    const event = new MessageEvent(sender, sender.mainFrame);
    return handler(event as unknown as IpcMainInvokeEvent, ...args);
  }
}

export const ipcMain = new Ipc('ipcMain');
