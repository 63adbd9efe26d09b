/** The keyboard's media keys work while another program has the focus. */
import { globalShortcut } from 'electron';
import type { MediaKeyAction } from '../../shared/records';
import { safeSend } from '../page-bridge';
import { getMainWindow } from '../windows/main-window';

const KEYS: Record<string, MediaKeyAction> = {
  MediaPlayPause: 'playpause',
  MediaNextTrack: 'next',
  MediaPreviousTrack: 'prev',
  MediaStop: 'stop',
};

export function startMediaKeys(): void {
  for (const [key, action] of Object.entries(KEYS)) {
    // A key that another program holds stays there.
    globalShortcut.register(key, () => safeSend(getMainWindow(), 'onMediaKey', action));
  }
}
