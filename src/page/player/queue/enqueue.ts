/** Puts a track into the queue, from its menu. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { page } from '../../core/page';
import { tf } from '../../core/text';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { nextIcon, queueIcon } from '../../ui/markup/icons';
import { enqueue, hasOwnQueue } from './change-queue';

const DONE = { next: 'Als Nächstes: {0}', end: '＋ In der Warteschlange: {0}' } as const;

/** The queue may be folded, or scrolled elsewhere, so the press is answered where everybody sees it. */
const enqueueAt = (place: 'next' | 'end') => async (name: TrackName) => {
  const joinsQueue = hasOwnQueue();
  const added = enqueue(name, place);
  if (joinsQueue) page.showToast(tf(DONE[place], stripExt(name)));
  haptic();
  await added;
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
