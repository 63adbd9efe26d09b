/** In which window and on which host this page runs; fixed for its life. */
import type { DesktopBridge } from '../../shared/bridge';
import type { PageSettings } from '../../shared/settings';

declare global {
  interface Window {
    DesktopBridge?: DesktopBridge;
    KavoronConfig?: PageSettings;
  }
}

const { classList } = document.documentElement;

export const IS_MINI_WINDOW = classList.contains('mini-mode-early');
export const IS_EQ_WINDOW = classList.contains('eq-window-early');
export const IS_MAIN_WINDOW = !IS_MINI_WINDOW && !IS_EQ_WINDOW;
