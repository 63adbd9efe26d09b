/** Opens conversations, and brings their messages from the server. */
import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { route } from '../../core/request';
import { isSeen } from '../../core/seen';
import { authToken } from '../../core/session';
import { t } from '../../core/text';
import { uncoverViews } from '../../frame/views/uncover-views';
import { openView } from '../../frame/views/views';
import { fullscreenShows } from '../../player/fullscreen-frames/fullscreen-frames';
import { withList } from '../../server/replies';
import { byId } from '../../ui/markup/elements';
import { type ChatMessage, type ChatPollReply, type ChatReactionEntry, MESSAGE } from './chat-records';
import { ask, FETCH_TIME } from './chat-requests';
import { type Conversation, chat, conversationWith } from './chat-state';
import { drawList } from './conversation-list';
import { drawConversation, drawHeader, drawMessages, watchOn } from './conversation-view';
import { markDeleted, mergeMessages } from './merge-messages';
import { hideNotice } from './message-notice';
import { playTone } from './tone';
import { markRead } from './unread';

export const isChatOpen = () => byId('view-chats').classList.contains('active');

/** Whether the user has it before the eyes. The fullscreen player covers it, and what nobody sees isn't read. */
export const isChatSeen = () => isChatOpen() && isSeen() && !fullscreenShows();

/** Reactions that look as before stay the same records. */
export function takeReactions(
  conversation: Conversation,
  entries: readonly ChatReactionEntry[] | undefined,
): boolean {
  if (!Array.isArray(entries)) return false;
  const { reactions } = conversation;
  let hasChanged = entries.length !== reactions.size;
  const fresh = entries.map((entry: ChatReactionEntry) => {
    const former = reactions.get(entry.id);
    if (former && JSON.stringify(former) === JSON.stringify(entry)) return former;
    hasChanged = true;
    return entry;
  });
  if (hasChanged) conversation.reactions = new Map(fresh.map((entry) => [entry.id, entry]));
  return hasChanged;
}

/** Puts an answer's messages among those that are there, and says which are new. */
function takeMessages(
  conversation: Conversation,
  { messages = [], older = false, deleted = [] }: Partial<ChatPollReply>,
  isFull: boolean,
): ReadonlySet<number> {
  const { messages: held, fetchedUpTo } = conversation;
  const oldest = messages[0]?.id ?? 0;
  // More has been written than one answer holds: what lies between is asked for as older messages.
  const hasGap = isFull && older && oldest > fetchedUpTo;
  const kept = hasGap ? held.filter(({ id }) => id > oldest) : held;
  if (isFull && (hasGap || !conversation.isLoaded)) conversation.hasOlder = older;
  conversation.messages = markDeleted(mergeMessages(kept, messages), deleted);
  conversation.fetchedUpTo = Math.max(fetchedUpTo, messages.at(-1)?.id ?? 0);
  const isHeld = ({ id }: ChatMessage) => kept.some((message) => message.id === id);
  return new Set(messages.filter((message) => !isHeld(message)).map(({ id }) => id));
}

/** Asks for what is new, or for the newest messages as they are now. */
export async function fetchMessages(conversation: Conversation, wantsAll = false): Promise<void> {
  const { id, fetchedUpTo, reactions } = conversation;
  const isFull = wantsAll || fetchedUpTo === 0;
  const path = route`/api/chat/${id}` + (isFull ? '' : `?after=${fetchedUpTo}`);
  const reply = await withList(ask<ChatPollReply>(path, { timeLimit: FETCH_TIME }), 'messages', MESSAGE);
  if (!reply.ok) {
    if (conversation.isLoaded || !isFull) return;
    conversation.problem = reply.error || 'Server nicht erreichbar';
    if (chat().open === conversation) drawConversation();
    return;
  }
  const before = { ...conversation };
  const fresh = takeMessages(conversation, reply, isFull);
  // What the user has changed meanwhile, the answer may lack.
  if (conversation.reactions === reactions) takeReactions(conversation, reply.reactions);
  const { friend, read_upto = 0, typing = false, can_send = true } = reply;
  assign(conversation, {
    ...(friend && { name: friend.name, avatar: friend.avatar }),
    readUpTo: Math.max(conversation.readUpTo, read_upto),
    isTyping: typing,
    canSend: can_send,
    fetchedAt: Date.now(),
    isLoaded: true,
    problem: '',
  });
  if (chat().open === conversation)
    showFetched(conversation, before, wantsAll || !before.isLoaded ? new Set() : fresh);
}

function showFetched(conversation: Conversation, before: Conversation, fresh: ReadonlySet<number>): void {
  const { id, isTyping, messages } = conversation;
  const hasChanged = (['canSend', 'problem', 'isLoaded'] as const).some(
    (key) => conversation[key] !== before[key],
  );
  const looksOther = (['messages', 'reactions', 'readUpTo', 'isTyping'] as const).some(
    (key) => conversation[key] !== before[key],
  );
  if (hasChanged) drawConversation();
  else if (looksOther) drawMessages(fresh);
  if (isTyping !== before.isTyping || conversation.name !== before.name) drawHeader();
  if (messages.some((message) => fresh.has(message.id) && !message.mine)) playTone(true);

  const mine = chat();
  const isUnread = mine.list.some((entry) => entry.id === id && entry.unread > 0);
  if (isUnread) mine.list = mine.list.map((entry) => (entry.id === id ? { ...entry, unread: 0 } : entry));
  if (isUnread || isTyping !== before.isTyping) drawList();
  markRead(id);
}

/** Answers with messages from before the oldest one that is there. */
export async function loadOlder(): Promise<void> {
  const { open } = chat();
  const first = open?.messages[0]?.id;
  if (!open || !first || loadingOlder.has(open)) return;
  loadingOlder.add(open);
  const path = `${route`/api/chat/${open.id}`}?before=${first}`;
  const reply = await withList(ask<ChatPollReply>(path, { timeLimit: FETCH_TIME }), 'messages', MESSAGE);
  loadingOlder.delete(open);
  if (!reply.ok) return;
  open.messages = mergeMessages(open.messages, reply.messages);
  open.hasOlder = reply.older === true;
  if (chat().open !== open) return;
  drawMessages();
  watchOn();
}
const loadingOlder = new WeakSet<Conversation>();

export function showChat(): void {
  uncoverViews();
  openView('chats');
}

/** A conversation opens at its end. Thousands of older messages would only hold that up. */
function forgetOldest(conversation: Conversation | undefined): void {
  if (!conversation || conversation.messages.length <= SHOWN_AT_FIRST) return;
  conversation.messages = conversation.messages.slice(-SHOWN_AT_FIRST);
  conversation.hasOlder = true;
}
const SHOWN_AT_FIRST = 50;

/** Without an id it shows the list alone. */
export function openConversation(id: number | null, person?: Parameters<typeof conversationWith>[1]): void {
  if (!authToken()) {
    page.showToast(t('Bitte zuerst anmelden'));
    return;
  }
  hideNotice();
  const conversation = id === null ? undefined : conversationWith(id, person);
  if (conversation !== chat().open) forgetOldest(conversation);
  chat().open = conversation;
  if (!isChatOpen()) {
    // That fetches too.
    showChat();
    return;
  }
  uncoverViews();
  drawConversation();
  drawList();
  if (conversation) void fetchMessages(conversation, true);
}

export function closeConversation(): void {
  chat().open = undefined;
  drawConversation();
  drawList();
}
