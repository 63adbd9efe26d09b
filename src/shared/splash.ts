/** What the loading screen's page offers the main process, as functions of its window. */
export interface SplashFunctions {
  setProgress(fraction: number, text?: string, userName?: string): void;
  /** Completes when the screen may go. */
  finishSplash(): Promise<true>;
}
