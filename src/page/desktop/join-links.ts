/** A link like kavoron://join/AB12CD opens the jam's view and joins. */
import { page } from '../core/page';
import { openView } from '../frame/views/views';

export function startJoinLinks(): void {
  window.DesktopBridge?.onJamJoinCode((code) => {
    openView('jam');
    void page.joinJamWithCode?.(code);
  });
}
