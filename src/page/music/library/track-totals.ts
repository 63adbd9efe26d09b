/** How many tracks there are and how long they play, such as "12 Titel · 48 Min". */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { tf } from '../../core/text';
import { formatDurationLong, trackDurationSecondsFor } from './track-facts';

/** Nobody knows how long streams play: they count as 0 minutes, which `showsZero` says where there is nothing else. */
export function totalsText(tracks: readonly TrackName[], showsZero = true): string {
  const count = tf('{0} Titel', tracks.length);
  // Before the library is known, nobody knows their lengths.
  if (!state.libraryMetaLoaded) return count;
  const seconds = tracks.reduce((sum, name) => sum + trackDurationSecondsFor(name), 0);
  return seconds > 0 || showsZero ? `${count} · ${formatDurationLong(seconds)}` : count;
}
