/** Plays playlists. */
import type { TrackName } from '../../../shared/records';
import { API, page, state } from '../../core/page';
import { tf } from '../../core/text';
import { playList, toggleShuffle } from '../../player/queue/queue';

/** Plays the tracks from one of them on. */
export async function playTracks(tracks: readonly TrackName[], index: number): Promise<void> {
  page.stopListenAlong?.();
  await playList(tracks, index);
}

/** Switches shuffle on, and begins anywhere. */
export async function shuffleTracks(tracks: readonly TrackName[]): Promise<void> {
  page.stopListenAlong?.();
  if (!state.shuffleOn) toggleShuffle();
  await playList(tracks, Math.floor(Math.random() * tracks.length));
}

/** Puts the tracks at the queue's end; without a queue they play. */
export async function queueTracks(tracks: readonly TrackName[]): Promise<void> {
  const { currentQueue, currentIndex } = state;
  if (currentIndex < 0 || currentQueue.length === 0) return playTracks(tracks, 0);
  await API.updateQueue([...currentQueue, ...tracks], currentIndex);
  page.renderQueuePanel();
  page.showToast(tf('{0} Titel zur Warteschlange hinzugefügt', tracks.length));
}
