/** The player of this device, beneath the layers that send its operations to another one. */

import { type ApiOperations, state } from '../../core/page';
import type { Reply } from '../../core/request';
import type { ConnectState } from '../../facades/account';
import { servedSource } from '../../player/playback/sources';
import { connect } from './connect-state';

export type SteeredOperation =
  | ('playerState' | 'pause' | 'resume' | 'next' | 'prev' | 'seek' | 'setVolume' | 'getVolume')
  | ('setQueue' | 'updateQueue' | 'setRepeatMode' | 'reportPlay');

/** As they were when Connect started. */
export const own = {} as Pick<ApiOperations, SteeredOperation>;

const isSounding = ({ paused, ended }: HTMLMediaElement) => !paused && !ended;

/** Whether another device's music may take the player's place. */
export const isFree = () => !servedSource() && !(state.currentTrackName && isSounding(state.audioEl));

/** What this device plays, with its whole queue; nothing while something else than its own queue has the player. */
export function ownState(): ConnectState {
  const { audioEl, currentTrackName, currentQueue, currentIndex, shuffleOn, repeatMode } = state;
  const nothing: ConnectState = {
    track_name: '',
    position_ms: 0,
    duration_ms: 0,
    playing: false,
    volume: audioEl.volume,
    queue: [],
    queue_index: 0,
    shuffle: false,
    repeat: 'off',
  };
  if (connect.controlling || servedSource() || !currentTrackName) return nothing;
  return {
    ...nothing,
    track_name: currentTrackName,
    position_ms: Math.floor(audioEl.currentTime * 1000),
    duration_ms: Math.floor((audioEl.duration || 0) * 1000),
    playing: isSounding(audioEl),
    queue: currentQueue,
    queue_index: Math.max(0, currentIndex),
    shuffle: shuffleOn,
    repeat: repeatMode,
  };
}

/** Takes the track out of the element: the player shows another device's by now, under whose title it must not sound. */
export function unloadElement(): void {
  state.audioEl.removeAttribute('src');
  state.audioEl.load();
}

/** Goes on with the track that the player shows, which the element may not hold yet. */
export function resumeOwn(): Promise<Reply> {
  const { audioEl, currentTrackName, currentQueue, currentIndex } = state;
  if (!currentTrackName || audioEl.hasAttribute('src')) return own.resume();
  const { currentTime } = audioEl;
  const started =
    currentQueue[currentIndex] === currentTrackName
      ? own.setQueue(currentQueue, currentIndex)
      : own.setQueue([currentTrackName, ...currentQueue], 0);
  // Somebody may have sought in it, and a song that begins does so at its start.
  if (currentTime > 0) audioEl.currentTime = currentTime;
  return started;
}
