/** Hearing live what a friend plays, and who hears along with the user. */
import { startAlongBanner } from './along-banner';
import { startFollowing } from './following';
import { startListenPermission } from './listen-permission';
import { startLockedTransport } from './locked-transport';
import { startListenersBadges } from './my-listeners';

export function startListenAlong(): void {
  startFollowing();
  startAlongBanner();
  startLockedTransport();
  startListenPermission();
  startListenersBadges();
}
