/**
 * What plays shared lists: an element of its own, at its own volume and outside the equalizer. A list walks through its
 * songs on it, or a party leads it; one of the two runs at a time.
 */
import { loadAgain } from '../../player/playback/recovery';
import { isRunning, type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { awaitMusic } from '../../player/playback/transport';
import { onPlayingChange } from '../../player/playback/what-plays';
import { createSyncedSound } from '../../player/sound/synced-sound';
import type { PartyTrack, SharedListTrack } from './shared-list-records';

/** A list that plays, or a party. */
export interface Run {
  readonly kind: 'list' | 'party';
  readonly listId: number;
  /** What plays or pauses. */
  track(): SharedListTrack | PartyTrack | undefined;
  /** The button that plays and pauses. */
  toggle(): void;
  /** The user has had enough. */
  close(): void;
  /** Something else wants silence, until the user goes on. */
  rest(): void;
  /** Has ended, since another run or another source has begun. */
  ended(): void;
}

let run: Run | undefined;

export const currentRun = () => run;

const listeners: (() => void)[] = [];

/** Calls back when something else plays, and at each start and pause. */
export function onSharedPlaying(listener: () => void): void {
  listeners.push(listener);
}

export function tellSharedPlaying(): void {
  for (const listener of listeners) listener();
}

const source: PlaybackSource = {
  kind: 'shared',
  end: () => stopAll(),
  pause: () => run?.rest(),
};

/** In seconds: a song of a party begins so far ahead, and is put right when it runs further apart than that. */
export const sound = createSyncedSound({ shortestLead: 0.3, farOff: 2.5, joinsChain: false });
export const { element: sharedAudioEl } = sound;

/** Call it before the element starts: whatever else sounds makes room. */
export const takeTurn = () => startSource(source);

export function playHere(): void {
  takeTurn();
  if (sharedAudioEl.error) loadAgain(sharedAudioEl);
  // The browser may refuse, or something else is loaded meanwhile; then the button shows that it pauses.
  sharedAudioEl.play().catch(tellSharedPlaying);
}

export function startRun(next: Run): void {
  // What was asked for before, and is still on its way, is no longer wanted.
  awaitMusic();
  const former = run;
  run = next;
  former?.ended();
  takeTurn();
  sound.close();
}

/** Leaves nothing playing, and nothing to go on with. */
export function stopAll(): void {
  const former = run;
  run = undefined;
  former?.ended();
  sound.close();
  sourceEnded(source);
  tellSharedPlaying();
}

export function startSharedPlayer(): void {
  for (const event of ['play', 'pause']) sharedAudioEl.addEventListener(event, tellSharedPlaying);
  // A broadcast lets it run, but would be heard at the same time.
  onPlayingChange(() => isRunning('onAir') && run?.rest());
}
