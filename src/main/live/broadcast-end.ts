/** A window whose page is on air closes only when the server knows that the broadcast has ended. */
import { hear } from '../page-bridge';
import { setLastWork } from '../windows/last-work';

export function startBroadcastEnd(): void {
  hear('setBroadcasting', ([isLive], window) => setLastWork(window, 'endBroadcast', isLive));
}
