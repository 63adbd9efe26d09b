/**
 * What plays shared lists: an element of its own, at its own volume and outside the equalizer. A list walks through its
 * songs on it, or a party leads it; one of the two runs at a time.
 */
import { type PlaybackSource, sourceEnded, startSource } from '../../player/playback/sources';
import { append, html } from '../../ui/markup/markup';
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

let element: HTMLAudioElement | undefined;

export function sound(): HTMLAudioElement {
  if (element) return element;
  append(document.body, html`<audio id="gpSound" preload="auto"></audio>`);
  element = document.getElementById('gpSound') as HTMLAudioElement;
  for (const event of ['play', 'pause']) element.addEventListener(event, tellSharedPlaying);
  return element;
}

/** Whatever else sounds makes room before. */
export function playSound(): void {
  startSource(source);
  // The browser may refuse, or something else is loaded meanwhile; then the button shows that it pauses.
  sound().play().catch(tellSharedPlaying);
}

export function startRun(next: Run): void {
  const former = run;
  run = next;
  former?.ended();
  startSource(source);
}

/** Leaves nothing playing, and nothing to go on with. */
export function stopAll(): void {
  const former = run;
  run = undefined;
  former?.ended();
  unload();
  sourceEnded(source);
  tellSharedPlaying();
}

function unload(): void {
  if (!element?.hasAttribute('src')) return;
  element.pause();
  element.removeAttribute('src');
  element.load();
}
