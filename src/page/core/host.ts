/** On which host the page runs (a phone app, the desktop program or a plain browser), and what phone apps call. */
import { type PageOperations, page } from './page';

declare global {
  interface Window {
    /** The Android app's bridge: every argument is text, the last one names the function that gets the answer. */
    Android?: Readonly<Record<string, (...args: string[]) => void>>;
    webkit?: { messageHandlers?: { kavoron?: { postMessage(message: object): void } } };
  }
}

export const isAndroid = window.Android !== undefined;
export const isIOS = window.webkit?.messageHandlers?.kavoron !== undefined;

/** Lets the phone app call operations of the page by their names, with whatever layers they have by then. */
export function offerToPhone(...names: (keyof PageOperations)[]): void {
  for (const name of names) {
    const call = (...args: unknown[]) => {
      const operation = page[name];
      if (operation) Reflect.apply(operation, page, args);
    };
    Object.assign(window, { [name]: call });
  }
}
