/**
 * One thing plays at a time. Whatever can sound besides the player's own queue (a station, a jam, a friend's music …) is
 * a source. It says here when it starts and when it has ended; this file ends what has to make room for it, and the
 * player's bars and buttons serve it meanwhile:
 *
 *     const station: PlaybackSource = {
 *       kind: 'radio',
 *       end: stopStation,
 *       served: { now: () => ({ current: name, … }), toggle: pauseOrPlay },
 *     };
 *     startSource(station);
 *
 * Connect's other device is no source: it plays the own queue, by layers on `API`, until a served source starts here.
 */
import { assign } from '../../../shared/assign';
import { API, page, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import type { PlayerStateRecord } from '../../server/player-operations';
import { tellPlayingChange } from './what-plays';

/**
 * `along` is a friend's music, `shared` a shared list or its party, `onAir` a broadcast or its recording, `karaoke` a song
 * that is sung or remixed.
 */
export type SourceKind = 'along' | 'radio' | 'jam' | 'upload' | 'shared' | 'onAir' | 'karaoke';

/** What the player's bars show. */
export interface PlayingState extends Omit<PlayerStateRecord, 'ok' | 'finished'> {
  finished?: boolean;
  /** Runs without a beginning and an end. */
  live?: boolean;
}

/** What the player's bars show of a source, and what their buttons do; what is missing can't be done. */
export interface ServedSource {
  /** Without it the bars go on showing the player's own element, on which a friend's music plays. */
  now?(): PlayingState;
  toggle?(): void;
  next?(): void;
  prev?(): void;
  seek?(ms: number): void;
  /** From 0 to 100, for an element of its own; without it the player's volume counts. */
  setVolume?(level: number): void;
}

export interface PlaybackSource {
  readonly kind: SourceKind;
  /** Falls silent for good, perhaps since something else starts. What it has to tell a server may follow later. */
  end(starter?: Starter): void;
  /** Falls silent until the user goes on with it. What can't wait, as others go on, has no such thing. */
  pause?(): void;
  /** Without it bars and buttons stay with the own queue, and the source has buttons of its own. */
  readonly served?: ServedSource;
}

type Starter = SourceKind | 'queue';

/**
 * What becomes of the sources that run when another one starts. Those that aren't named end; one that stays asks
 * `isRunning` whether it is to be heard meanwhile.
 */
const EFFECTS: Readonly<Record<Starter, Partial<Record<SourceKind, 'stays' | 'pauses'>>>> = {
  queue: { onAir: 'pauses' },
  along: { onAir: 'pauses' },
  radio: { onAir: 'pauses' },
  jam: { onAir: 'pauses' },
  upload: { onAir: 'pauses', along: 'stays', jam: 'stays' },
  shared: { onAir: 'pauses', along: 'stays', radio: 'pauses', upload: 'pauses' },
  onAir: { radio: 'pauses', upload: 'pauses', along: 'stays', jam: 'stays', shared: 'stays' },
  karaoke: { radio: 'pauses', upload: 'pauses', shared: 'pauses', onAir: 'pauses' },
};

/** In the order in which they started. */
let running: readonly PlaybackSource[] = [];

export const isRunning = (...kinds: SourceKind[]) => running.some(({ kind }) => kinds.includes(kind));

/** The source that has the player's bars and buttons; undefined while they are the own queue's. */
export const servedSource = () => running.findLast(({ served }) => served)?.served;

/** The own queue, while a friend's track stands alone in its place. */
let kept: Pick<typeof state, 'currentQueue' | 'currentIndex' | 'baseQueue'> | undefined;
/** Where its song was when that began, in seconds. */
let keptPosition = 0;
onUserChange(() => {
  kept = undefined;
  keptPosition = 0;
});

/** Where the own queue's song goes on after a friend's music, which has used its element. */
export const ownPosition = () => keptPosition;

/** Changes to it last, whoever has the player meanwhile. */
export const ownQueue = () => kept ?? state;

function keepOwnQueue(): void {
  const { currentQueue, currentIndex, baseQueue, currentTrackName, audioEl } = state;
  if (isRunning('along')) {
    // After another friend's music the element is empty.
    if (!kept && currentTrackName) keptPosition = audioEl.ended ? 0 : audioEl.currentTime;
    kept ??= { currentQueue, currentIndex, baseQueue };
  } else if (kept) {
    assign(state, kept);
    kept = undefined;
    page.renderQueuePanel?.();
  }
}

function setRunning(sources: readonly PlaybackSource[]): void {
  running = sources;
  keepOwnQueue();
  const { listenAlongState, jamState } = state;
  if (listenAlongState) listenAlongState.active = isRunning('along');
  if (jamState) jamState.inJam = isRunning('jam');
  tellPlayingChange();
}

function end(source: PlaybackSource, starter?: Starter): void {
  // The end of another one may have been its own too.
  if (!running.includes(source)) return;
  source.end(starter);
  sourceEnded(source);
}

function makeRoom(starter: Starter, source?: PlaybackSource): void {
  for (const other of running) {
    const effect = EFFECTS[starter][other.kind];
    if (other === source || effect === 'stays') continue;
    if (effect === 'pauses' && other.pause) other.pause();
    else end(other, starter);
  }
}

let begun = 0;

/** How many sources have begun by now: who waits for an answer learns from it that the user has gone on to something. */
export const sourcesBegun = () => begun;

const startListeners: ((kind: SourceKind) => void)[] = [];

/** Calls back before the player's bars and buttons go to another source, while the own queue is still in its place. */
export function onServedSource(listener: (kind: SourceKind) => void): void {
  startListeners.push(listener);
}

/**
 * Call it whenever the source begins to sound, also after a pause, and before anything of the source changes: what
 * ends may have used the same element.
 */
export function startSource(source: PlaybackSource): void {
  const isNew = !running.includes(source);
  if (isNew) begun++;
  if (isNew && source.served) for (const listener of startListeners) listener(source.kind);
  makeRoom(source.kind, source);
  setRunning([...running.filter((other) => other !== source), source]);
  // A friend's music that goes on plays on the player's own element.
  if (isNew && (state.iosPlaying || !state.audioEl.paused)) void API.pause();
}

/** Call it when the source has ended, whoever ended it. */
export function sourceEnded(source: PlaybackSource): void {
  if (running.includes(source)) setRunning(running.filter((other) => other !== source));
}

/** The player's own queue begins to sound, here or on another device. */
export function startOwnQueue(): void {
  makeRoom('queue');
  keptPosition = 0;
}

/** The player's own element has begun to sound, whoever started it. */
export function ownElementStarted(): void {
  const along = running.find(({ kind }) => kind === 'along');
  if (along) startSource(along);
  else startOwnQueue();
}

/** Leaves no source sounding. */
export function silenceSources(): void {
  for (const source of running) {
    if (source.pause) source.pause();
    else end(source);
  }
}

/** Ends what the player's bars serve; what has buttons of its own goes on. */
export function endServedSources(): void {
  for (const source of running) if (source.served) end(source);
}

export function endSources(): void {
  for (const source of running) end(source);
}
