/** The main window's side of the mini-player: opens it, and does what its buttons ask. */
import type { MiniControlCommand } from '../../../shared/records';
import { page, state } from '../../core/page';
import { onSignInChange } from '../../core/session';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { iconButton } from '../../ui/controls/icon-button';
import { miniPlayerIcon } from '../../ui/markup/icons';
import { seekToShare } from '../bars/seek';
import { changeVolume } from '../bars/volume';
import { reportNowPlayingToServer } from '../now-playing/reports';
import { playFrom, playingState, playPrevInQueue, togglePlay } from '../playback/transport';
import { moveInQueue, removeFromQueue } from '../queue/change-queue';

const reportAtOnce = async () => reportNowPlayingToServer(await playingState(), true);

export async function handleMiniControl(command: MiniControlCommand): Promise<void> {
  switch (command.type) {
    case 'playpause':
      await togglePlay();
      break;
    // As the main window's own buttons, so that their layers have their say.
    case 'next':
      await page.playNextInQueue();
      break;
    case 'prev':
      await playPrevInQueue();
      break;
    case 'seekPct':
      await seekToShare(command.pct);
      await page.renderNowPlaying();
      break;
    case 'setVolume':
      changeVolume(command.level);
      break;
    case 'removeFromQueue':
      if (command.index <= state.currentIndex) return;
      await removeFromQueue(command.index);
      await reportAtOnce();
      break;
    case 'moveToNext':
      if (command.index <= state.currentIndex) return;
      await moveInQueue(command.index, state.currentIndex + 1);
      await reportAtOnce();
      break;
    case 'playIndex':
      await playFrom(command.index);
  }
}

export function startMiniPlayerCommands(): void {
  if (!window.DesktopBridge) return;
  window.DesktopBridge.onMiniControl((command) => void handleMiniControl(command));
  window.DesktopBridge.onMiniWindowOpened(() => void reportAtOnce());
  onSignInChange((user) => {
    // The sign-in screen stands in the main window.
    if (!user) window.DesktopBridge?.exitMiniPlayer();
  });
  addTopBarButton(
    iconButton('dtbMiniBtn', 'Mini-Player', miniPlayerIcon, () => window.DesktopBridge?.enterMiniPlayer()),
    { place: 40, priority: 1 },
  );
}
