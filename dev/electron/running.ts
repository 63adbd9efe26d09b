// The one Chromium of this process: windows wait for it, the start provides it.
import type { Chromium } from './chromium';
import type { Pages } from './pages';

export interface Running {
  chromium: Chromium;
  pages: Pages;
  isHeadless: boolean;
}

let provide: (running: Running) => void;
export const running = new Promise<Running>((resolve) => {
  provide = resolve;
});
export const provideRunning = (started: Running): void => provide(started);
