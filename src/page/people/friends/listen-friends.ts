/** Hearing along with a friend, and inviting one to hear along. */
import { state } from '../../core/page';
import { t, tf } from '../../core/text';
import { isRunning } from '../../player/playback/sources';
import { changeFriends, friendWith, report, tellFriendsChange } from '../friends-data/friends-data';
import { stopListenAlong } from '../listen-along/following';
import { hearAlong, isHeard } from '../listen-along/hear-along';

/** Only to the own music others can be invited. */
export const canInvite = (): boolean => Boolean(state.currentTrackName) && !isRunning('along', 'radio');

/**
 * Stopping needs only the id, so it works even if the friend has left the list meanwhile; starting
 * needs the entry for its name. An unknown id that is not being heard starts nothing.
 */
export function toggleListen(id: number): void {
  const friend = friendWith(id);
  if (isHeard({ id })) stopListenAlong();
  else if (friend) hearAlong(id, friend.name);
  // Has the box and the page drawn again, so that their listen buttons follow.
  tellFriendsChange();
}

/**
 * The name is read before the request, so a list that changes meanwhile cannot alter the message.
 * The server's own reason goes before the general one.
 */
export async function invite(id: number): Promise<void> {
  const name = friendWith(id)?.name ?? t('Freund');
  const reply = await changeFriends('/api/friends/invite', { id });
  if (!reply) return;
  const text = '{0} ist eingeladen – sobald angenommen, hört er/sie bei dir mit';
  report({ ...reply, error: reply.error || t('Einladung ging nicht') }, tf(text, name));
}
