/** The keyboard's media keys, which also work while another program has the focus. */
import type { MediaKeyAction } from '../../shared/records';
import { page, state } from '../core/page';
import { playPrevInQueue, silence, togglePlay } from '../player/playback/transport';

const actions: Readonly<Record<MediaKeyAction, () => Promise<void>>> = {
  playpause: togglePlay,
  next: () => page.playNextInQueue(),
  prev: playPrevInQueue,
  stop: silence,
};

export function startMediaKeys(): void {
  window.DesktopBridge?.onMediaKey((action) => {
    // Behind the sign-in screen nobody could see or stop what plays.
    if (state.currentAuthUser) void actions[action]();
  });
}
