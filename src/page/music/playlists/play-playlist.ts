/** Plays playlists. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { tf } from '../../core/text';
import { enqueue, joinsQueue } from '../../player/queue/change-queue';
import { playList, switchShuffle } from '../../player/queue/shuffle-and-repeat';

/** Switches shuffle on, and begins anywhere. */
export async function shuffleTracks(tracks: readonly TrackName[]): Promise<void> {
  switchShuffle(true);
  await playList(tracks, Math.floor(Math.random() * tracks.length));
}

/** Puts the tracks at the queue's end; without a queue they play. */
export async function queueTracks(tracks: readonly TrackName[]): Promise<void> {
  if (!joinsQueue()) return playList(tracks, 0);
  await enqueue(tracks, 'end');
  page.showToast(tf('{0} Titel zur Warteschlange hinzugefügt', tracks.length));
}
