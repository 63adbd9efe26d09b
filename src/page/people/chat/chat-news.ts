/** What the chat learns whenever the server was asked for the friends: how much is unread, and who is there. */

import type { FriendsResponse } from '../../facades/people';
import { chat } from './chat-state';
import { drawList, loadList } from './conversation-list';
import { drawHeader } from './conversation-view';
import { isChatOpen, isChatSeen, openConversation } from './conversations';
import { tellOfMessage } from './message-notice';
import { lastUnread, showUnread } from './unread';

export async function takeFriends({
  chat: hasChat,
  chat_unread = 0,
  friends = [],
}: Partial<FriendsResponse>) {
  if (!hasChat) return;
  const last = lastUnread();
  const { total: former, byFriend } = last;
  last.total = chat_unread;
  last.byFriend = new Map(friends.map(({ id, unread }) => [id, unread]));
  // What comes in before the user's eyes is as good as read.
  const { open } = chat();
  const isReading = open && isChatSeen();
  showUnread(chat_unread - (isReading ? (last.byFriend.get(open.id) ?? 0) : 0));

  const hasChanged = former !== undefined && chat_unread !== former;
  if (isChatOpen()) {
    drawHeader();
    if (!hasChanged) drawList();
  }
  const isMore = former !== undefined && chat_unread > former;
  if (!isMore && !(hasChanged && isChatOpen())) return;
  const isLoaded = await loadList();
  if (isChatOpen()) drawList();
  if (isLoaded && isMore) tellOfNewest(byFriend, last.byFriend);
}

/** What lay there unread before is no news. */
function tellOfNewest(before: ReadonlyMap<number, number>, now: ReadonlyMap<number, number>): void {
  const isListed = isChatSeen();
  const news = chat().list.find(({ id, unread, last }) => {
    const isRead = isListed && chat().open?.id === id;
    const isOld = now.has(id) && (now.get(id) ?? 0) <= (before.get(id) ?? 0);
    return unread > 0 && !last?.mine && !isRead && !isOld;
  });
  if (news) tellOfMessage(news, isListed, () => openConversation(news.id, news));
}
