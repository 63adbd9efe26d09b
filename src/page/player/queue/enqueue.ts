/** Puts a track into the queue, from its menu. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { nextIcon, queueIcon } from '../../ui/markup/icons';
import { enqueue } from './change-queue';

const enqueueAt = (place: 'next' | 'end') => async (name: TrackName) => {
  await enqueue(name, place);
  haptic();
};

export function startEnqueuing(): void {
  addTrackAction('play-next', {
    text: 'Als Nächstes abspielen',
    icon: nextIcon,
    run: enqueueAt('next'),
  });
  addTrackAction('add-to-queue', {
    text: 'Zur Warteschlange hinzufügen',
    icon: queueIcon,
    run: enqueueAt('end'),
  });
}
