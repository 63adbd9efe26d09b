/** Tells everybody who shows or follows the music that something else plays, or that it pauses. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { state } from '../../core/page';

const listeners = new Set<() => void>();
let isTelling = false;

/** Calls back after each change of the source, of the track, and of play and pause. */
export function onPlayingChange(listener: () => void): void {
  listeners.add(listener);
}

/** Several changes at once are told together, when whoever makes them is ready. */
export function tellPlayingChange(): void {
  if (isTelling) return;
  isTelling = true;
  queueMicrotask(() => {
    isTelling = false;
    for (const listener of listeners) listener();
  });
}

let last = '';
let sounding = '';

/** The now-playing loop says what it found in the player; an empty name while something else plays. */
export function notePlayer(name: TrackName, playing: boolean): void {
  const found = `${name}|${playing}`;
  if (found === last) return;
  last = found;
  sounding = playing ? stripExt(name) : '';
  tellPlayingChange();
}

/** Whether a list marks this track as the one that plays. A file and a stream may be the same song. */
export const isPlayingTrack = (name: TrackName) => sounding !== '' && stripExt(name) === sounding;

/** Whether another device plays what the player shows: the page's own element knows nothing of it. */
export const playsElsewhere = () => Boolean(window.KavoronConnect?.state.controlling);

/** The song of the queue, in seconds, wherever it plays. */
export function currentSong(): { playing: boolean; position: number; duration: number } {
  const { audioEl, lastPlaySnapshot: last, lastKnownPlaying } = state;
  return playsElsewhere()
    ? { playing: lastKnownPlaying, position: last.position_ms / 1000, duration: last.duration_ms / 1000 }
    : { playing: !audioEl.paused, position: audioEl.currentTime, duration: audioEl.duration };
}
