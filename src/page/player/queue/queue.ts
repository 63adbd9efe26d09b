/** Makes queues, and moves through the one that plays. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { API, page, provide, state } from '../../core/page';
import { IS_MINI_WINDOW } from '../../core/windows';
import type { RepeatMode } from '../../server/player-operations';
import { setPressed } from '../../ui/controls/pressed';
import { repeatIcon, repeatOneIcon } from '../../ui/markup/icons';
import { render } from '../../ui/markup/markup';
import { showNowPlayingUi } from '../playback/transport';

declare module '../../core/page' {
  interface PageOperations {
    playNextInQueue(): Promise<void>;
    playPrevInQueue(): Promise<void>;
  }
}

/** Shuffles in place. */
function shuffleArray<Item>(list: Item[]): Item[] {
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
  state.baseQueue = [...base];
  const { queue, index } = buildQueue(base, start);
  await API.setQueue(queue, index);
  showNowPlayingUi();
}

/** Has the queue follow a track that got another name, or lose one that is gone. What plays goes on. */
export function replaceInQueue(name: TrackName, other?: TrackName): void {
  const { currentQueue, currentIndex, baseQueue } = state;
  if (!currentQueue.includes(name)) return;
  const change = (list: readonly TrackName[], playing = -1) =>
    other === undefined
      ? list.filter((entry, index) => entry !== name || index === playing)
      : list.map((entry) => (entry === name ? other : entry));
  state.baseQueue = change(baseQueue);
  if (other !== undefined && state.currentTrackName === name) {
    state.currentTrackName = state.lastNowPlayingTrackForHistory = other;
  }
  const index = change(currentQueue.slice(0, currentIndex)).length;
  void API.updateQueue(change(currentQueue, currentIndex), index);
  page.renderQueuePanel();
}

async function skip(direction: 'next' | 'prev'): Promise<void> {
  if (IS_MINI_WINDOW) {
    window.DesktopBridge?.sendMiniControl({ type: direction });
    return;
  }
  if (state.listenAlongState?.active) return;
  if (state.radioModeActive) {
    const step = direction === 'next' ? 1 : -1;
    if (state.communityQueue?.length) page.playCommunityQueueIndex?.((state.communityQueueIndex ?? 0) + step);
    return;
  }
  haptic();
  await API[direction]();
  showNowPlayingUi();
}

provide(page, { playNextInQueue: () => skip('next'), playPrevInQueue: () => skip('prev') });

/** Marks the switches of all player bars that show the same setting. */
function markSwitches(ids: readonly string[], on: boolean): void {
  for (const id of ids) {
    const button = document.getElementById(id);
    if (button) setPressed(button, on, 'active');
  }
}

export function toggleShuffle(): void {
  if (state.listenAlongState?.active) return;
  haptic(12);
  state.shuffleOn = !state.shuffleOn;
  markSwitches(['shuffleBtn', 'dtbShuffleBtn'], state.shuffleOn);
  const current = state.currentQueue[state.currentIndex];
  if (current === undefined) return;
  const { queue, index } = buildQueue(state.baseQueue, Math.max(0, state.baseQueue.indexOf(current)));
  void API.updateQueue(queue, index);
  page.renderQueuePanel();
}

const NEXT_MODE: Record<RepeatMode, RepeatMode> = { off: 'all', all: 'one', one: 'off' };

/** Mode and buttons have changed when this returns: a remote control calls it until the wanted mode is reached. */
export function cycleRepeatMode(): void {
  if (state.listenAlongState?.active) return;
  haptic(12);
  state.repeatMode = NEXT_MODE[state.repeatMode];
  const buttons = ['repeatBtn', 'dtbRepeatBtn'];
  markSwitches(buttons, state.repeatMode !== 'off');
  for (const id of buttons) {
    const button = document.getElementById(id);
    if (button) render(button, state.repeatMode === 'one' ? repeatOneIcon : repeatIcon);
  }
  void API.setRepeatMode(state.repeatMode);
}
