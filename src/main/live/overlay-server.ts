/** Serves the overlays for streaming software: none can connect yet. */
import { answer } from '../page-bridge';

export function startOverlayServer(): void {
  answer('overlayGetConfig', () => ({}));
  answer('overlayClientCount', () => 0);
}
