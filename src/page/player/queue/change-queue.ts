/**
 * Changes the player's queue. The page's own state changes here too, for the operations of `API` leave it alone while
 * they are sent to another device.
 */
import type { TrackName } from '../../../shared/records';
import { API, page, state } from '../../core/page';

export function setQueueState(names: readonly TrackName[], index: number): void {
  state.baseQueue = [...names];
  state.currentQueue = [...names];
  state.currentIndex = index;
}

/** The current track plays on. */
export async function changeQueue(names: readonly TrackName[]): Promise<void> {
  setQueueState(names, state.currentIndex);
  await API.updateQueue(names, state.currentIndex);
  page.renderQueuePanel();
}
