/** A link like kavoron://join/AB12CD opens the jam's view and joins. */
import { page } from '../core/page';
import { openView } from '../frame/views';

declare module '../core/page' {
  interface PageOperations {
    /** Comes with the jam; a failure shows on its view. */
    joinJamWithCode?(code: string): Promise<void>;
  }
}

export function startJoinLinks(): void {
  window.DesktopBridge?.onJamJoinCode((code) => {
    openView('jam');
    void page.joinJamWithCode?.(code);
  });
}
