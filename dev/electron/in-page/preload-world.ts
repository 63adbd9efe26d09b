// What a preload script finds in its own world: `require('electron')`, `process`, and the messages to the main
// process. Runs as text, before any script of the page.
import type { Bridge } from './bridge';
import type { Codec } from './codec';

export interface PreloadSettings {
  toPreload: string;
  toPage: string;
  process: object;
  /** The page draws the window's frame itself. */
  isFrameless: boolean;
}

/**
 * The parameters are those a CommonJS module expects, so the preload script can be run as the body
 * of such a function.
 */
type Preload = (
  require: (name: string) => unknown,
  module: { exports: object },
  exports: object,
  process: unknown,
  global: typeof globalThis,
) => void;

/** The function behind this name takes messages from the main process, the binding behind it sends them. */
export interface PreloadGlobals {
  /**
   * A piece starts with '+' when more of the same message follows and with '.' when it is the
   * last; both directions use this form.
   */
  kavoronToMain(piece: string): void;
  kavoronFromMain(piece: string): void;
}

/**
 * Sets up the messages to the main process first, then the bridge to the page, and runs the
 * preload script last, because the script may use both at once. Answers find their callers through
 * `calls`, messages their listeners through `listeners`.
 */
export function preloadWorld(
  settings: PreloadSettings,
  makeBridge: (toMe: string, toThem: string) => Bridge,
  makeCodec: (toBase64: (bytes: Uint8Array) => string, fromBase64: (text: string) => Uint8Array) => Codec,
  watchDragAreas: (tell: (what: string, ...args: unknown[]) => void) => void,
  watchRightClicks: (tell: (what: string, ...args: unknown[]) => void) => void,
  preload: Preload | undefined,
): void {
  type Listener = (event: object, ...args: unknown[]) => void;
  interface Base64Bytes extends Uint8Array {
    toBase64(): string;
  }
  const bytesClass = Uint8Array as unknown as { fromBase64(text: string): Uint8Array };
  const world = globalThis as typeof globalThis & PreloadGlobals;
  const codec = makeCodec(
    (bytes) => (bytes as Base64Bytes).toBase64(),
    (text) => bytesClass.fromBase64(text),
  );

  /** Long messages travel much faster in pieces. */
  const pieceLength = 50_000;
  const toMain = world.kavoronToMain;
  const post = (kind: string, channel: string, id: number, args: unknown): void => {
    // The id links a call to its answer. Plain sends use 0, which no call has, as counting starts
    // at 1.
    const text = codec.encode([kind, channel, id, args]);
    let start = 0;
    // A text of 120,000 characters goes out as two '+' pieces of 50,000 and a '.' piece of 20,000;
    // one of exactly 50,000 needs only the '.' piece. The loop never waits, so pieces of two
    // messages can't mix.
    for (; text.length - start > pieceLength; start += pieceLength) {
      toMain(`+${text.slice(start, start + pieceLength)}`);
    }
    toMain(`.${text.slice(start)}`);
  };

  const listeners = new Map<string, Listener[]>();
  const calls = new Map<number, { resolve: (value: unknown) => void; reject: (error: unknown) => void }>();
  let lastCall = 0;
  // Arguments that the codec can't copy make post throw inside the promise, so the caller gets a
  // rejection. `send` calls post directly and throws instead.
  const ask = (kind: string, channel: string, args: unknown[]): Promise<unknown> =>
    new Promise((resolve, reject) => {
      const id = ++lastCall;
      calls.set(id, { resolve, reject });
      post(kind, channel, id, args);
    });

  let received = '';
  world.kavoronFromMain = (piece) => {
    received += piece.slice(1);
    if (piece.startsWith('+')) return;
    const text = received;
    // Emptied before decoding, so that a text that fails to decode doesn't spoil the next message.
    received = '';
    const [kind, channel, id, value] = codec.decode(text) as [string, string, number, unknown];
    if (kind === 'message') {
      const event = { sender: ipcRenderer, ports: [] };
      // Goes through a copy of the list, so listeners that add or remove others meanwhile don't
      // change who gets this message.
      for (const listener of [...(listeners.get(channel) ?? [])]) listener(event, ...(value as unknown[]));
      return;
    }
    const call = calls.get(id);
    // Each call is settled once; an answer with an unknown id has no effect.
    calls.delete(id);
    // Of the kinds that settle a call only 'answer' resolves it, so any other kind counts as a
    // failure.
    if (kind === 'answer') call?.resolve(value);
    else call?.reject(value);
  };

  const ipcRenderer = {
    send: (channel: string, ...args: unknown[]) => post('send', channel, 0, args),
    invoke: (channel: string, ...args: unknown[]) => ask('invoke', channel, args),
    on(channel: string, listener: Listener) {
      listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
      return ipcRenderer;
    },
    once(channel: string, listener: Listener) {
      const once: Listener = (event, ...args) => {
        // Removed before the listener runs, so a message that arrives while it runs, or an error
        // it throws, can't lead to a second call.
        ipcRenderer.off(channel, once);
        listener(event, ...args);
      };
      // Lets `off` find the wrapper when it is given the caller's own function.
      wrapped.set(listener, once);
      return ipcRenderer.on(channel, once);
    },
    off(channel: string, listener: Listener) {
      const all = listeners.get(channel) ?? [];
      // Takes away one registration, the latest: with a, b, a in the list, removing a leaves a, b.
      // For an unknown listener the index is -1 and the list keeps its content.
      const index = all.findLastIndex((known) => known === listener || known === wrapped.get(listener));
      listeners.set(
        channel,
        all.filter((_, at) => at !== index),
      );
      return ipcRenderer;
    },
    removeListener: (channel: string, listener: Listener) => ipcRenderer.off(channel, listener),
    removeAllListeners(channel: string) {
      listeners.delete(channel);
      return ipcRenderer;
    },
  };
  const wrapped = new WeakMap<Listener, Listener>();

  const bridge = makeBridge(settings.toPreload, settings.toPage);
  const contextBridge = {
    exposeInMainWorld: (name: string, value: unknown) => bridge.offer(name, value),
  };
  // Gives the page's world its way to the main process, under the name that its onOffer looks for.
  // It comes before the check for the top window, so frames get it as well.
  bridge.offer(settings.toPage, (what: string, ...args: unknown[]) => ask('system', what, args));

  // Makes a missing member fail with its name at the place of use, where undefined would only
  // cause trouble later. Symbols pass, because the language itself looks them up, for instance
  // when it turns an object into text.
  const lacking = (name: string, members: object): object =>
    new Proxy(members, {
      get(target, key) {
        if (key in target || typeof key === 'symbol') return Reflect.get(target, key);
        throw new Error(`The stand-in for Electron has no ${name}.${key} in preload scripts`);
      },
    });
  const electron = lacking('electron', {
    ipcRenderer: lacking('ipcRenderer', ipcRenderer),
    contextBridge: lacking('contextBridge', contextBridge),
  });
  const require = (name: string): unknown => {
    if (name === 'electron' || name === 'electron/renderer') return electron;
    throw new Error(`The stand-in for Electron has no module ${name} in preload scripts`);
  };

  // Only a window's own document gives the title and gets the preload, frames inside it don't.
  if (window !== window.top) return;
  const tellSystem = (what: string, ...args: unknown[]): void => void ask('system', what, args);
  if (settings.isFrameless) watchDragAreas(tellSystem);
  watchRightClicks(tellSystem);
  // The title element is not parsed yet when this code runs, so the search for it waits until the
  // document is complete.
  addEventListener('DOMContentLoaded', () => {
    const title = document.querySelector('title');
    const tell = (): unknown => ask('system', 'title', [document.title]);
    if (!title) return;
    tell();
    // Setting document.title replaces the text inside the element, while a script may also edit
    // that text in place; the options cover both.
    new MutationObserver(tell).observe(title, { childList: true, characterData: true, subtree: true });
  });
  if (!preload) return;
  const module = { exports: {} };
  // An error in the preload script is only logged, so the page still loads, along with whatever
  // the script had exposed before it failed.
  try {
    preload(require, module, module.exports, settings.process, globalThis);
  } catch (error) {
    console.error('Unable to load preload script', error);
  }
}
