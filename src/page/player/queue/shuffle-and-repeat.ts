/** Shuffle and repeat: queues in the order that the player's switches ask for. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { API, state } from '../../core/page';
import type { RepeatMode } from '../../server/player-operations';
import { setPressed } from '../../ui/controls/pressed';
import { repeatIcon, repeatOneIcon } from '../../ui/markup/icons';
import { render } from '../../ui/markup/markup';
import { isRunning } from '../playback/sources';
import { changeQueue, playQueue, unshuffled } from './change-queue';

/** Shuffles in place. */
export function shuffleArray<Item>(list: Item[]): Item[] {
  for (let last = list.length - 1; last > 0; last--) {
    const chosen = Math.floor(Math.random() * (last + 1));
    [list[last], list[chosen]] = [list[chosen] as Item, list[last] as Item];
  }
  return list;
}

/** The queue that plays `base` from an entry on: shuffled, that entry comes first. */
export function buildQueue(base: readonly TrackName[], start: number): { queue: TrackName[]; index: number } {
  const first = base[start];
  if (!state.shuffleOn || first === undefined) return { queue: [...base], index: start };
  return { queue: [first, ...shuffleArray(base.toSpliced(start, 1))], index: 0 };
}

/** Plays a list from one of its entries on, as a new queue. */
export async function playList(base: readonly TrackName[], start: number): Promise<void> {
  const { queue, index } = buildQueue(base, start);
  await playQueue(queue, index, base);
}

/** Has the queue follow a track that got another name, or lose one that is gone. What plays goes on. */
export function replaceInQueue(name: TrackName, other?: TrackName): void {
  const { currentQueue, currentIndex, baseQueue } = state;
  if (!currentQueue.includes(name)) return;
  const change = (list: readonly TrackName[], playing = -1) =>
    other === undefined
      ? list.filter((entry, index) => entry !== name || index === playing)
      : list.map((entry) => (entry === name ? other : entry));
  if (other !== undefined && state.currentTrackName === name) {
    state.currentTrackName = state.lastNowPlayingTrackForHistory = other;
  }
  const index = change(currentQueue.slice(0, currentIndex)).length;
  const queue = change(currentQueue, currentIndex);
  void changeQueue(queue, index, unshuffled(queue, change(baseQueue)));
}

/** Marks the switches of all player bars that show the same setting. */
function markSwitches(ids: readonly string[], on: boolean): void {
  for (const id of ids) {
    const button = document.getElementById(id);
    if (button) setPressed(button, on, 'active');
  }
}

/** For the next queue; the one that plays stays as it is. */
export function switchShuffle(on: boolean): void {
  state.shuffleOn = on;
  markSwitches(['shuffleBtn', 'dtbShuffleBtn'], on);
}

export function toggleShuffle(): void {
  if (isRunning('along')) return;
  haptic(12);
  const { currentQueue, currentIndex, shuffleOn } = state;
  const base = unshuffled(currentQueue);
  switchShuffle(!shuffleOn);
  if (currentQueue.length === 0) return;
  // Of another device's long queue only a part is known, which may lack the song that plays.
  const current = currentQueue[currentIndex] ?? '';
  const { queue, index } = buildQueue(base, shuffleOn ? base.indexOf(current) : currentIndex);
  void changeQueue(queue, index, base);
}

const NEXT_MODE: Record<RepeatMode, RepeatMode> = { off: 'all', all: 'one', one: 'off' };

/** Mode and buttons alone: no other device, and no phone's own player, is told. */
export function switchRepeat(mode: RepeatMode): void {
  state.repeatMode = mode;
  const buttons = ['repeatBtn', 'dtbRepeatBtn'];
  markSwitches(buttons, mode !== 'off');
  for (const id of buttons) {
    const button = document.getElementById(id);
    if (button) render(button, mode === 'one' ? repeatOneIcon : repeatIcon);
  }
}

export function cycleRepeatMode(): void {
  if (isRunning('along')) return;
  haptic(12);
  switchRepeat(NEXT_MODE[state.repeatMode]);
  void API.setRepeatMode(state.repeatMode);
}
