/** Designs the overlay for streaming software, and feeds it with the music. */
import { whenLoaded } from '../../core/started';
import { currentDesign, loadDesign } from './overlay-desk';
import { sendSound } from './overlay-sound';
import { closeStreamStudio, openStreamStudio, showClients } from './stream-studio-window';

/**
 * Reached both by the bridge's events and by the first count asked for, so the sound and the
 * window follow the same number.
 */
function setClients(count: number): void {
  sendSound(count > 0);
  showClients(count);
}

export function startStreamStudio(): void {
  const { DesktopBridge } = window;
  if (!DesktopBridge) return;
  // Listens before asking for the count, so that no change in between is missed.
  DesktopBridge.onOverlayClients(setClients);
  whenLoaded(() => void DesktopBridge.overlayClientCount().then(setClients));
  void loadDesign();
  window.KavoronStreamStudio = { open: openStreamStudio, close: closeStreamStudio, config: currentDesign };
}
