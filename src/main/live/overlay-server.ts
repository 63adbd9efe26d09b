/** Serves the overlays for streaming software: none can connect yet. */
import { answer } from '../page-bridge';

export function answerOverlays(): void {
  answer('overlayGetConfig', () => ({}));
  answer('overlayClientCount', () => 0);
}
