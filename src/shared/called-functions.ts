/** What pages offer the main process as functions of their windows, besides the bridge. */

export interface SplashFunctions {
  setProgress(fraction: number, text?: string, userName?: string): void;
  /** Completes when the screen may go. */
  finishSplash(): Promise<true>;
}

export interface MainPageFunctions {
  /** A page that isn't throttled can't know by itself whether its window shows. */
  setWindowSeen(seen: boolean): void;
  /** Completes when the server knows that the user is no longer live. */
  endBroadcast(): Promise<void>;
  /** Completes when the stage lights are dark. */
  darkenLights(): Promise<void>;
}

export type CalledFunctions = SplashFunctions & MainPageFunctions;
