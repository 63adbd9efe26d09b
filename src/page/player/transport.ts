/** Play, pause and stop, whatever is playing, and what happens at a track's end. */
import { API, page, provide, state } from '../core/page';
import { type Poll, startPoll } from '../core/poll';
import { IS_MINI_WINDOW } from '../core/windows';
import { haptic } from '../frame/haptic';
import './shared';

declare module '../core/page' {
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

export function startNowPlayingLoop(): void {
  stopNowPlayingLoop();
  state.npTimer = startPoll(() => page.renderNowPlaying(), { every: LOOP_PACE });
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
  const { playing } = await API.playerState();
  await (playing ? API.pause() : API.resume());
  await page.renderNowPlaying();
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
