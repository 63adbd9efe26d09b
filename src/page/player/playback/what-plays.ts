/** Tells everybody who shows or follows the music that something else plays, or that it pauses. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';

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
