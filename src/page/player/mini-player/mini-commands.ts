/** The main window's side of the mini-player: opens it, and does what its buttons ask. */
import type { MiniControlCommand, TrackName } from '../../../shared/records';
import { API, page, provide, state } from '../../core/page';
import { addTopBarButton } from '../../frame/top-bar/top-bar';
import { iconButton } from '../../ui/controls/icon-button';
import { miniPlayerIcon } from '../../ui/markup/icons';
import { setVolumeFill } from '../bars/volume';
import { reportNowPlayingToServer } from '../now-playing/reports';
import { showNowPlayingUi, togglePlay } from '../playback/transport';

declare module '../../core/page' {
  interface PageOperations {
    enterMiniPlayer(): void;
  }
}
provide(page, { enterMiniPlayer: () => window.DesktopBridge?.enterMiniPlayer() });

const reportAtOnce = async () => reportNowPlayingToServer(await API.playerState(), true);

/** Only what is still to come can be changed. */
async function changeUpcoming(index: number, change: (queue: TrackName[], name: TrackName) => void) {
  const { currentQueue, currentIndex } = state;
  const name = currentQueue[index];
  if (name === undefined || index <= currentIndex) return;
  const queue = currentQueue.toSpliced(index, 1);
  change(queue, name);
  await API.updateQueue(queue, currentIndex);
  page.renderQueuePanel();
  await reportAtOnce();
}

export async function handleMiniControl(command: MiniControlCommand): Promise<void> {
  switch (command.type) {
    case 'playpause':
      await togglePlay();
      break;
    // As the main window's own buttons, so that the radio and a friend's music keep their say.
    case 'next':
      await page.playNextInQueue();
      break;
    case 'prev':
      await page.playPrevInQueue();
      break;
    case 'seekPct': {
      const { duration_ms } = await API.playerState();
      if (duration_ms) await API.seek(Math.floor(duration_ms * command.pct));
      await page.renderNowPlaying();
      break;
    }
    case 'setVolume':
      state.currentVolumeLevel = Math.min(100, Math.max(0, command.level));
      void API.setVolume(state.currentVolumeLevel);
      setVolumeFill(state.currentVolumeLevel);
      break;
    case 'removeFromQueue':
      await changeUpcoming(command.index, () => {});
      break;
    case 'moveToNext':
      await changeUpcoming(command.index, (queue, name) => queue.splice(state.currentIndex + 1, 0, name));
      break;
    case 'playIndex':
      if (state.currentQueue[command.index] === undefined) return;
      await API.setQueue(state.currentQueue, command.index);
      showNowPlayingUi();
  }
}

export function startMiniPlayerCommands(): void {
  if (!window.DesktopBridge) return;
  window.DesktopBridge.onMiniControl((command) => void handleMiniControl(command));
  window.DesktopBridge.onMiniWindowOpened(() => void reportAtOnce());
  addTopBarButton(
    iconButton('dtbMiniBtn', 'Mini-Player', miniPlayerIcon, () => page.enterMiniPlayer()),
    { place: 40, priority: 1 },
  );
}
