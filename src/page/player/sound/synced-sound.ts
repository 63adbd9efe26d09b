/**
 * An element that plays what a server plays by its clock, so that all who hear it hear the same moment:
 *
 *     const sound = createSyncedSound();
 *     const askedAt = performance.now();
 *     const { position_ms, playing } = await ask('…');
 *     sound.follow(address, { positionMs: position_ms, isPlaying: playing, askedAt });
 *
 * To begin at the right moment it is brought to a place that is still ahead, and starts when that is due. While it sounds
 * it is left alone, since every correction stutters, unless it is far off: the server has begun the track again, or the
 * connection was gone for a while.
 */
import { clamp } from '../../../shared/clamp';
import { joinChain } from './audio-chain';

export interface ServedPlace {
  isPlaying: boolean;
  /** Where the track was when the server answered. */
  positionMs: number;
  /** `performance.now()` just before the question: what has passed since then is added. */
  askedAt: number;
}

export interface SyncedSound {
  /** For its events, its length and its volume. What starts, stops and seeks it is `follow`. */
  readonly element: HTMLAudioElement;
  /** Call it with each answer; an address that stays is not loaded again. */
  follow(address: string, place: ServedPlace): void;
  /** Milliseconds until the track is over at the server, negative afterwards; undefined while nobody knows. */
  untilEnd(): number | undefined;
  /** Silent for good, until the next answer. */
  close(): void;
}

interface SyncOptions {
  /** Whether the player's equalizer and its other effects work on the sound. */
  joinsChain?: boolean;
  /** In seconds: at least so far ahead the place lies that is sought. */
  shortestLead?: number;
  /** In seconds: what runs further apart than this begins anew. */
  farOff?: number;
}

/** All in seconds. */
const SHORTEST_LEAD = 0.08;
const LONGEST_LEAD = 2;
/** More silence than this before a start is worth another attempt. */
const TOO_EARLY = 0.4;
/** What nobody hears as an echo. */
const ON_TIME = 0.04;
const FAR_OFF = 2;
/** So many attempts at a punctual start; then a late one is better than none. */
const MOST_AIMS = 4;
/** Milliseconds after which loading begins anew when it has failed. */
const RETRY_AFTER = 2000;
/**
 * The same when the server isn't heard of any more. It may be that it only takes its time, which a new attempt would have
 * begin from the start: each waits twice as long as the one before.
 */
const PATIENCE = { first: 8000, longest: 64_000 };

export function createSyncedSound({
  joinsChain = true,
  shortestLead = SHORTEST_LEAD,
  farOff = FAR_OFF,
}: SyncOptions = {}): SyncedSound {
  const element = document.createElement('audio');
  element.preload = 'auto';
  if (joinsChain) element.crossOrigin = 'anonymous';
  let loaded = '';
  let place: ServedPlace = { isPlaying: false, positionMs: 0, askedAt: 0 };
  /** Since when the current start is being tried; undefined while the sound runs or rests. */
  let startingSince: number | undefined;
  /** When something was last asked of the server, or came from it. */
  let heardAt = 0;
  let patience = PATIENCE.first;
  let aims = 0;
  let aimedAt = 0;
  /** How far ahead the place lies that is sought: somewhat further than the last search has taken. */
  let lead = shortestLead;
  let start: ReturnType<typeof setTimeout> | undefined;

  /** Where the track is at the server by now, in seconds. */
  function wanted(): number {
    const { isPlaying, positionMs, askedAt } = place;
    return (positionMs + (isPlaying ? performance.now() - askedAt : 0)) / 1000;
  }

  function rest(): void {
    clearTimeout(start);
    startingSince = undefined;
    element.pause();
  }

  function load(address: string): void {
    rest();
    const isSilent = address === loaded && !element.error;
    patience = isSilent ? Math.min(2 * patience, PATIENCE.longest) : PATIENCE.first;
    loaded = address;
    element.src = address;
    // Building the chain takes its time, in which the sound can come already.
    if (joinsChain) joinChain(element);
    startingSince = heardAt = performance.now();
    aims = 0;
  }

  function begin(): void {
    rest();
    if (joinsChain) joinChain(element);
    startingSince = heardAt = performance.now();
    aims = 0;
    aim();
  }

  function aim(): void {
    if (startingSince === undefined || element.readyState < HTMLMediaElement.HAVE_METADATA) return;
    const target = wanted() + (place.isPlaying ? lead : 0);
    // The server will say what comes next.
    if (target >= element.duration) {
      rest();
      return;
    }
    aims++;
    aimedAt = heardAt = performance.now();
    element.currentTime = target;
  }

  function startWhenDue(): void {
    const isReady = !element.seeking && element.readyState >= HTMLMediaElement.HAVE_FUTURE_DATA;
    if (startingSince === undefined || aims === 0 || !isReady) return;
    clearTimeout(start);
    if (!place.isPlaying) {
      startingSince = undefined;
      return;
    }
    const wait = element.currentTime - wanted();
    const search = SHORTEST_LEAD + ((performance.now() - aimedAt) / 1000) * 1.5;
    lead = clamp(search, shortestLead, LONGEST_LEAD);
    if ((wait < -ON_TIME || wait > TOO_EARLY) && aims < MOST_AIMS) {
      aim();
      return;
    }
    start = setTimeout(() => {
      startingSince = undefined;
      // A refused start is tried again with the next answer.
      element.play().catch(() => {});
    }, wait * 1000);
  }

  element.addEventListener('loadedmetadata', aim);
  element.addEventListener('progress', () => {
    heardAt = performance.now();
  });
  for (const type of ['seeked', 'canplay']) element.addEventListener(type, startWhenDue);

  function needsLoading(address: string): boolean {
    if (address !== loaded) return true;
    if (startingSince === undefined) return element.error !== null;
    const now = performance.now();
    return element.error ? now - startingSince > RETRY_AFTER : now - heardAt > patience;
  }

  return {
    element,

    follow(address, next) {
      const before = place;
      place = next;
      if (needsLoading(address)) {
        load(address);
        return;
      }
      if (!next.isPlaying) {
        // All rest at the same place.
        if (before.isPlaying || !element.paused) begin();
        return;
      }
      if (startingSince !== undefined) return;
      // The server may have answered at any moment since the question.
      const doubt = (performance.now() - next.askedAt) / 1000;
      const isOff = Math.abs(element.currentTime - wanted()) > farOff + doubt;
      if (element.paused || isOff) begin();
    },

    untilEnd() {
      if (!place.isPlaying || !Number.isFinite(element.duration)) return undefined;
      return (element.duration - wanted()) * 1000;
    },

    close() {
      // The address may be another one than `follow` has loaded.
      if (!element.hasAttribute('src')) return;
      rest();
      loaded = '';
      element.removeAttribute('src');
      element.load();
    },
  };
}
