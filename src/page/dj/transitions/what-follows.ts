/** Which song comes next, and whether the player's own queue has the sound. */
import { isIOS } from '../../core/host';
import { state } from '../../core/page';
import { isRunning } from '../../player/playback/sources';
import { runningLoop } from '../hot-cues/beat-loop';

/** Transitions stand aside for whatever else plays. */
export const busyElsewhere = (): boolean => isIOS || isRunning('radio', 'upload', 'along', 'jam');

/** Where the entry that follows stands in the queue; undefined when the music ends or repeats the song. */
export function nextIndex(): number | undefined {
  const { currentQueue: queue, currentIndex: index, repeatMode } = state;
  if (repeatMode === 'one' || queue.length === 0) return undefined;
  if (index < queue.length - 1) return index + 1;
  return repeatMode === 'all' && queue.length > 1 ? 0 : undefined;
}

export const nextTrack = () => state.currentQueue[nextIndex() ?? -1];

/** The song that the current one may be mixed with: who falls asleep to a song wants its end. */
export const songToMix = () => (window.KavoronZeit?._ST.mode === 'song' ? undefined : nextTrack());

/** Bars that the user repeats hold the song. */
export const repeatsBars = (): boolean => runningLoop() !== null;
