/** Puts a track into the queue, from its menu. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { haptic } from '../../core/haptic';
import { page } from '../../core/page';
import { tf } from '../../core/text';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { nextIcon, queueIcon } from '../../ui/markup/icons';
import { enqueue, joinsQueue, shownPlace } from './change-queue';

const DONE = { next: 'Als Nächstes: {0}', end: '＋ In der Warteschlange: {0}' } as const;

/** The queue may be folded, or scrolled elsewhere, so the press is answered where everybody sees it. */
export const tellQueued = (name: TrackName, place: 'next' | 'end') =>
  page.showToast(tf(DONE[shownPlace(place)], stripExt(name)));

const enqueueAt = (place: 'next' | 'end') => async (name: TrackName) => {
  const waits = joinsQueue();
  const added = enqueue(name, place);
  if (waits) tellQueued(name, place);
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
