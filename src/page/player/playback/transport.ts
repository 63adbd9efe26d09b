/** Play, pause and stop, whatever is playing, and what happens at a track's end. */

import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { createTurns } from '../../core/turns';
import { IS_MINI_WINDOW } from '../../core/windows';
import {
  endServedSources,
  ownPosition,
  type PlayingState,
  servedSource,
  silenceSources,
  sourcesBegun,
  startOwnQueue,
} from './sources';

declare module '../../core/page' {
  interface PageOperations {
    /** Closes what belongs to the music that plays: each such view puts a layer on it. */
    closePlayerViews(): void;
    /** A press on play while there is no queue. */
    beginMusic(): Promise<void>;
    playNextInQueue(): Promise<void>;
  }
  interface PageState {
    /** Repeats the now-playing loop; null exactly while that is stopped. */
    npTimer: Poll | null;
  }
}
provide(state, { npTimer: null });
provide(page, { closePlayerViews() {}, async beginMusic() {} });

const LOOP_PACE = 500;
const HIDDEN_PACE = 1000;

export function startNowPlayingLoop(): void {
  stopNowPlayingLoop();
  state.npTimer = startPoll(() => page.renderNowPlaying(), { every: LOOP_PACE, hidden: HIDDEN_PACE });
}

export function stopNowPlayingLoop(): void {
  state.npTimer?.stop();
  state.npTimer = null;
}

export function showNowPlayingUi(): void {
  document.getElementById('nowplaying')?.classList.add('show');
  startNowPlayingLoop();
  page.renderQueuePanel();
}

const turn = createTurns();

/** Has the own queue sound, and the player show it unless something newer has begun by then. */
async function begin(play: () => Promise<unknown>): Promise<void> {
  const isNewest = turn();
  startOwnQueue();
  await play();
  if (isNewest()) showNowPlayingUi();
}

/** How often the user has chosen music. Going on to the next song is no choice. */
let choices = 0;
// Nor does music begin behind the sign-in screen.
onSignInChange(() => choices++);

/** Says later whether nothing else was chosen since. */
export function sameChoice(): () => boolean {
  const chosen = () => [choices, sourcesBegun(), servedSource()];
  const before = chosen();
  return () => chosen().every((each, index) => each === before[index]);
}

/** For chosen music that has to be looked for first; says later whether it is still wanted. */
export function awaitMusic(): () => boolean {
  choices++;
  return sameChoice();
}

/** Plays the queue from one of its entries on. */
export async function playFrom(index: number): Promise<void> {
  const { currentQueue } = state;
  if (currentQueue[index] === undefined) return;
  choices++;
  state.currentIndex = index;
  await begin(() => API.setQueue(currentQueue, index));
}

async function skip(direction: 'next' | 'prev'): Promise<void> {
  if (IS_MINI_WINDOW) {
    window.DesktopBridge?.sendMiniControl({ type: direction });
    return;
  }
  const source = servedSource();
  if (source) {
    source[direction]?.();
    return;
  }
  haptic();
  await begin(API[direction]);
}

export function playPrevInQueue(): Promise<void> {
  return skip('prev');
}

provide(page, { playNextInQueue: () => skip('next') });

export async function togglePlay(): Promise<void> {
  if (IS_MINI_WINDOW) {
    window.DesktopBridge?.sendMiniControl({ type: 'playpause' });
    return;
  }
  const source = servedSource();
  if (source) source.toggle?.();
  else await toggleOwnQueue();
  await page.renderNowPlaying();
}

async function toggleOwnQueue(): Promise<void> {
  haptic();
  const { playing, current } = await API.playerState();
  if (playing) await API.pause();
  else if (current) {
    startOwnQueue();
    await API.resume();
  }
  // After a stop or a friend's music the queue is still there.
  else if (state.currentQueue.length > 0) {
    const position = ownPosition();
    const started = playFrom(state.currentIndex);
    // Until the song's length is known, the element keeps it as the place to begin at.
    if (position > 0) state.audioEl.currentTime = position;
    await started;
  } else await page.beginMusic();
}

/** Pauses the song of the queue, or has it go on; says whether it was this one. */
export function toggleIfCurrent(name: TrackName): boolean {
  const { currentTrackName: current } = state;
  if (!current || servedSource() || stripExt(current) !== stripExt(name)) return false;
  void togglePlay();
  return true;
}

/** Silences whatever sounds, and never starts anything. */
export async function silence(): Promise<void> {
  silenceSources();
  const { playing } = await API.playerState();
  if (!playing) return;
  await API.pause();
  await page.renderNowPlaying();
}

/** What the player's bars show. */
export const playingState = async (): Promise<PlayingState> => servedSource()?.now?.() ?? API.playerState();

/** A friend's music and a live station run as they run. */
export function canSeek(): boolean {
  const source = servedSource();
  return !source || source.seek !== undefined;
}

export async function seekTo(ms: number): Promise<void> {
  const source = servedSource();
  if (source) source.seek?.(ms);
  else await API.seek(ms);
}

export async function stopPlayback(): Promise<void> {
  endServedSources();
  await API.stop();
  stopNowPlayingLoop();
  document.getElementById('nowplaying')?.classList.remove('show');
  page.closePlayerViews();
}

let handlingFinish = false;

/** After a track's natural end: again, on, or nothing more. */
export async function finishTrack(): Promise<void> {
  if (handlingFinish || servedSource()) return;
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
