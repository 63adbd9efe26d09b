/** Play, pause and stop, whatever is playing, and what happens at a track's end. */

import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { IS_MINI_WINDOW } from '../../core/windows';

declare module '../../core/page' {
  interface PageOperations {
    /** Closes what belongs to the music that plays: each such view puts a layer on it. */
    closePlayerViews(): void;
  }
  interface PageState {
    /** Repeats the now-playing loop; null exactly while that is stopped. */
    npTimer: Poll | null;
  }
}
provide(state, { npTimer: null });
provide(page, { closePlayerViews() {} });

const LOOP_PACE = 500;
const HIDDEN_PACE = 1000;

function startNowPlayingLoop(): void {
  stopNowPlayingLoop();
  state.npTimer = startPoll(() => page.renderNowPlaying(), { every: LOOP_PACE, hidden: HIDDEN_PACE });
}

export function stopNowPlayingLoop(): void {
  state.npTimer?.stop();
  state.npTimer = null;
}

export function showNowPlayingUi(): void {
  document.getElementById('nowplaying')?.classList.add('show');
  void page.refreshLibrary?.();
  startNowPlayingLoop();
  page.renderQueuePanel();
}

/** Ends whatever plays together with others. */
export async function playAlone(): Promise<void> {
  if (state.listenAlongState?.active) page.stopListenAlong?.();
  if (state.jamState?.inJam) await page.leaveJam?.();
}

export async function togglePlay(): Promise<void> {
  if (IS_MINI_WINDOW) {
    window.DesktopBridge?.sendMiniControl({ type: 'playpause' });
    return;
  }
  if (state.listenAlongState?.active) return;
  if (state.radioModeActive) {
    page.toggleRadioPlayPause?.();
    return;
  }
  haptic();
  if (state.jamState?.inJam) await page.leaveJam?.();
  const { playing, current } = await API.playerState();
  if (playing) await API.pause();
  else if (current) await API.resume();
  else await playQueueAgain();
  await page.renderNowPlaying();
}

/** After a stop the queue is still there. */
async function playQueueAgain(): Promise<void> {
  const { currentQueue, currentIndex } = state;
  if (currentQueue[currentIndex] === undefined) return;
  await API.setQueue(currentQueue, currentIndex);
  showNowPlayingUi();
}

export async function stopPlayback(): Promise<void> {
  await API.stop();
  stopNowPlayingLoop();
  document.getElementById('nowplaying')?.classList.remove('show');
  page.closePlayerViews();
  void page.refreshLibrary?.();
}

let handlingFinish = false;

/** After a track's natural end: again, on, or nothing more. */
export async function finishTrack(): Promise<void> {
  if (handlingFinish) return;
  handlingFinish = true;
  try {
    if (state.repeatMode === 'one') {
      await API.seek(0);
      await API.resume();
    } else if (state.repeatMode === 'all' || state.currentIndex < state.currentQueue.length - 1) {
      await page.playNextInQueue();
    }
  } finally {
    handlingFinish = false;
  }
}
