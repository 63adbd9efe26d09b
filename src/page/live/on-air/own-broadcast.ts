/** Whether the user is live. The manager says so; the players, the tabs and the page's end ask. */
import { requestQuietly } from '../../core/request';

let isLive = false;
let isLiveByObs = false;

/** From this program. */
export const isBroadcasting = (): boolean => isLive;

/** From this program, or from OBS beside it: the audience may hear the music that plays here. */
export const hasAudience = (): boolean => isLive || isLiveByObs;

export function setObsBroadcasting(live: boolean): void {
  isLiveByObs = live;
}

/** Call it when a broadcast of this program has begun, and when it has ended. */
export function setBroadcasting(live: boolean): void {
  isLive = live;
  window.DesktopBridge?.setBroadcasting(live);
}

/** Listeners shouldn't wait for a DJ whose program is gone. */
export function stopWithPage(): void {
  const stop = () => requestQuietly('/api/onair/stop', { json: {}, keepalive: true });
  window.addEventListener('pagehide', () => isLive && void stop());
  // A program that ends may take its last request along.
  window.endBroadcast = async () => void (await stop());
}
