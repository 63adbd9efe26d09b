/** What the Android app asks of the page: to go back by one layer, and to take a link that was shared with it. */

import { isAndroid, offerToPhone } from '../core/host';
import { page, provide } from '../core/page';
import { HOME, openView } from '../frame/views/views';
import { byId } from '../ui/markup/elements';
import { closeModal } from '../ui/overlays/dialogs';
import { closeTopmostLayer } from '../ui/overlays/layers';

declare module '../core/page' {
  interface PageOperations {
    /** Called by the Android app for each press of the back button. */
    handleAndroidBack(): void;
    /** Called by the Android app with the text that another app shared. */
    onSharedUrl(text: string): void;
  }
}

provide(page, {
  handleAndroidBack() {
    // Unlike Escape it answers a dialog, as if the user had cancelled.
    if (closeModal(null) || closeTopmostLayer()) return;
    const playlist = document.getElementById('playlistDetail');
    if (playlist && getComputedStyle(playlist).display !== 'none') {
      page.closePlaylistDetail();
      return;
    }
    const tab = document.querySelector<HTMLElement>('.tab-btn.active');
    if (tab && tab.dataset['view'] !== HOME) openView(HOME);
    else if (isAndroid) window.Android?.['exitApp']?.('');
  },
  onSharedUrl(text) {
    byId('sidebarQuery', HTMLInputElement).value = text;
    openView(HOME);
  },
});

export function startPhoneCallbacks(): void {
  offerToPhone('handleAndroidBack', 'onSharedUrl');
}
