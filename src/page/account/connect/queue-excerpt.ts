/** Devices tell one another of a part of their queue: long ones would make every message heavy. */
import type { TrackName } from '../../../shared/records';
import type { ConnectState } from '../../facades/account';

const MOST_NAMES = 400;

export interface QueuePart {
  queue: readonly TrackName[];
  queue_index: number;
}

/** The entries around one of them, which is always among them. */
export function excerpt(queue: readonly TrackName[], index: number): QueuePart {
  const first = Math.max(0, Math.min(index - MOST_NAMES / 2, queue.length - MOST_NAMES));
  return { queue: queue.slice(first, first + MOST_NAMES), queue_index: index - first };
}

/**
 * What the others learn of a queue: its first names, and the place in the whole of it. For a song further on they also
 * get the entries around it.
 */
export const reportedQueue = (queue: readonly TrackName[], index: number) => ({
  queue: queue.slice(0, MOST_NAMES),
  queue_index: index,
  ...(index >= MOST_NAMES && { queue_around: excerpt(queue, index) }),
});

/** Where a reported queue holds the track that plays; -1 when its names don't reach so far. */
export const placeOfTrack = ({ track_name, queue, queue_index }: ConnectState) =>
  queue[queue_index] === track_name ? queue_index : queue.indexOf(track_name);

/** What another device needs to go on with this music. */
export function loadData(state: ConnectState) {
  const { track_name, queue, position_now_ms, position_ms, shuffle, repeat } = state;
  const index = placeOfTrack(state);
  const part = index < 0 ? excerpt([track_name, ...queue], 0) : excerpt(queue, index);
  return { ...part, position_ms: Math.floor(position_now_ms ?? position_ms), playing: true, shuffle, repeat };
}
