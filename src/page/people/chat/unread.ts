/** How many messages the user has yet to read, at the tab and in the window's title. */
import { perUser } from '../../core/session';
import { friendsData, markRead as markFriendRead } from '../friends-data/friends-data';

const COUNTER = /^\(\d+\+?\)\s*/;

/** What the friends' last answer said; nothing before the first one. */
export const lastUnread = perUser(() => ({
  total: undefined as number | undefined,
  byFriend: new Map<number, number>(),
}));

let showAtTab = (_total: number) => {};

export function startUnread(setBadge: typeof showAtTab): void {
  showAtTab = setBadge;
}

export function showUnread(total: number): void {
  showAtTab(total);
  const title = document.title.replace(COUNTER, '');
  document.title = total > 0 ? `(${total}) ${title}` : title;
}

/** The friends' data counts a friend's messages as read before the server says so. */
export function markRead(friendId: number): void {
  const last = lastUnread();
  markFriendRead(friendId);
  const total = friendsData()?.chat_unread;
  last.byFriend.set(friendId, 0);
  if (last.total === undefined || total === undefined || total === last.total) return;
  last.total = total;
  showUnread(total);
}
