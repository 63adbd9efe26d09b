/** The keyboard's media keys, which also work while another program has the focus. */
import type { MediaKeyAction } from '../../shared/records';
import { API, page } from '../core/page';
import { silenceSources } from '../player/playback/sources';
import { togglePlay } from '../player/playback/transport';

/** Silences whatever sounds, and never starts anything. */
async function stop(): Promise<void> {
  silenceSources();
  const { playing } = await API.playerState();
  if (!playing) return;
  await API.pause();
  await page.renderNowPlaying();
}

const actions: Readonly<Record<MediaKeyAction, () => Promise<void>>> = {
  playpause: togglePlay,
  next: () => page.playNextInQueue(),
  prev: () => page.playPrevInQueue(),
  stop,
};

export function startMediaKeys(): void {
  window.DesktopBridge?.onMediaKey((action) => void actions[action]());
}
