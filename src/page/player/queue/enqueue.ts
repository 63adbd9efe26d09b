/** Puts a track into the queue, from its menu. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { API, page, state } from '../../core/page';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { nextIcon, queueIcon } from '../../ui/markup/icons';
import { playList } from './queue';

/** Without a queue the track plays at once. */
async function enqueue(name: TrackName, place: number): Promise<void> {
  if (state.currentQueue.length === 0) {
    await playList([name], 0);
    return;
  }
  await API.updateQueue(state.currentQueue.toSpliced(place, 0, name), state.currentIndex);
  page.renderQueuePanel();
  haptic();
}

export function startEnqueuing(): void {
  addTrackAction('play-next', {
    text: 'Als Nächstes abspielen',
    icon: nextIcon,
    run: (name) => enqueue(name, state.currentIndex + 1),
  });
  addTrackAction('add-to-queue', {
    text: 'Zur Warteschlange hinzufügen',
    icon: queueIcon,
    run: (name) => enqueue(name, state.currentQueue.length),
  });
}
