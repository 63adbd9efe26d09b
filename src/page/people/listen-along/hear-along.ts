/** Begins to hear what somebody else hears, wherever that is offered. */
import { page, state } from '../../core/page';
import { tf } from '../../core/text';
import type { FriendEntry } from '../../facades/people';
import { followUser } from './following';

export const isHeard = ({ id }: { id: number }): boolean =>
  state.listenAlongState?.active === true && state.listenAlongState.userId === id;

export const offersListening = (friend: FriendEntry): boolean => friend.can_listen || isHeard(friend);

export function hearAlong(id: number, name: string): void {
  followUser(id, name);
  page.showToast(tf('Du hörst jetzt bei {0} mit', name));
}
