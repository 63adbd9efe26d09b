/**
 * Plays queues and changes them. The page's own state changes here, before `API` is called, for its operations leave it
 * alone while they are sent to another device.
 */
import { assign } from '../../../shared/assign';
import type { TrackName } from '../../../shared/records';
import { API, page, state } from '../../core/page';
import { isRunning, ownQueue, servedSource, startOwnQueue } from '../playback/sources';
import { playFrom } from '../playback/transport';

const listeners = new Set<() => void>();

/** Calls back when other songs are to play than those that were to come. */
export function onOtherQueue(listener: () => void): void {
  listeners.add(listener);
}

/** Plays these tracks, as they stand, from one of them on; `base` is their order without shuffle. */
export async function playQueue(names: readonly TrackName[], index = 0, base = names): Promise<void> {
  if (names[index] === undefined) return;
  // What ends by this may give the queue back that it has replaced.
  startOwnQueue();
  for (const listener of listeners) listener();
  state.baseQueue = [...base];
  state.currentQueue = [...names];
  await playFrom(index);
}

/**
 * The order without shuffle for a queue that was changed: what is gone is gone there too, and what came in follows the
 * same track as in the queue, or all others.
 */
export function unshuffled(queue: readonly TrackName[], base = state.baseQueue): TrackName[] {
  if (!state.shuffleOn) return [...queue];
  const missing = new Map<TrackName, number>();
  for (const name of queue) missing.set(name, (missing.get(name) ?? 0) + 1);
  const take = (name: TrackName | undefined) => {
    const count = name === undefined ? 0 : (missing.get(name) ?? 0);
    if (name !== undefined && count > 0) missing.set(name, count - 1);
    return count > 0;
  };
  const list = base.filter(take);
  let end = queue.length;
  while (take(queue[end - 1])) end--;
  for (const [index, name] of queue.slice(0, end).entries()) {
    if (take(name)) list.splice(list.indexOf(queue[index - 1] ?? '') + 1, 0, name);
  }
  return [...list, ...queue.slice(end)];
}

/** Puts another queue around the current track, which plays on. */
export async function changeQueue(
  names: readonly TrackName[],
  index = state.currentIndex,
  base = unshuffled(names),
): Promise<void> {
  state.baseQueue = [...base];
  state.currentQueue = [...names];
  state.currentIndex = index;
  const changed = API.updateQueue(names, index);
  page.renderQueuePanel();
  await changed;
}

/** Has these tracks follow the current one in place of what was to come. */
export async function replaceUpcoming(names: readonly TrackName[]): Promise<void> {
  for (const listener of listeners) listener();
  await changeQueue([...state.currentQueue.slice(0, state.currentIndex + 1), ...names]);
}

/** A friend's track stands alone in the queue, and nothing can follow it. */
export const hasOwnQueue = () => state.currentQueue.length > 0 && !isRunning('along');

type Place = 'next' | 'end';

/** Whether added tracks wait for their turn: behind others, or until the user no longer hears along with somebody. */
export const joinsQueue = () => state.currentQueue.length > 0 || isRunning('along', 'jam');

/** Where an added track is for the user: behind the current one nothing comes next while something else plays. */
export const shownPlace = (place: Place): Place => (servedSource() ? 'end' : place);

/** Puts a track, or several, behind the current one or at the end. Without a queue they play at once. */
export async function enqueue(names: TrackName | readonly TrackName[], place: Place): Promise<void> {
  const added = [names].flat();
  if (!joinsQueue()) return playQueue(added);
  const own = ownQueue();
  const { currentQueue: queue, baseQueue, currentIndex } = own;
  const longer = queue.toSpliced(place === 'next' ? currentIndex + 1 : queue.length, 0, ...added);
  const index = Math.max(0, currentIndex);
  if (own === state) await changeQueue(longer, index);
  else {
    const base = unshuffled(longer, baseQueue);
    assign(own, { currentQueue: longer, currentIndex: index, baseQueue: base });
  }
}

/** The current track stays. */
export async function removeFromQueue(index: number): Promise<void> {
  const { currentQueue: queue, currentIndex } = state;
  if (index === currentIndex || queue[index] === undefined) return;
  await changeQueue(queue.toSpliced(index, 1), index < currentIndex ? currentIndex - 1 : currentIndex);
}

export async function moveInQueue(from: number, to: number): Promise<void> {
  const { currentQueue: queue, currentIndex: current, baseQueue: base } = state;
  const name = queue[from];
  if (name === undefined || queue[to] === undefined || from === to) return;
  let index = current;
  if (from === current) index = to;
  else if (from < current && to >= current) index--;
  else if (from > current && to <= current) index++;
  const moved = queue.toSpliced(from, 1).toSpliced(to, 0, name);
  const place = base.indexOf(name);
  await changeQueue(
    moved,
    index,
    unshuffled(
      moved,
      base.filter((_, each) => each !== place),
    ),
  );
}
