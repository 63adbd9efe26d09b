/** Messages between friends, in a view of their own. */
import './chat.css';
import './messages.css';
import { page } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { authToken, onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { addTab } from '../../frame/views/views';
import { onPlayingChange } from '../../player/playback/what-plays';
import { type Action, handleActions, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { searchIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { friendsData, friendWith } from '../friends-data/friends-data';
import { followUser, stopListenAlong } from '../listen-along/following';
import { isHeard } from '../listen-along/hear-along';
import { openCard } from '../profiles/profile-card';
import { takeFriends } from './chat-news';
import type { SharedSong } from './chat-records';
import { type Conversation, chat } from './chat-state';
import { CHATS } from './chat-tab';
import { watchWidth } from './chat-width';
import { drawComposer, noteTyping } from './composer';
import { drawList, loadList, startList } from './conversation-list';
import { drawConversation, drawHeader, drawMessages, onNearOldest } from './conversation-view';
import {
  closeConversation,
  fetchMessages,
  isChatOpen,
  isChatSeen,
  loadOlder,
  openConversation,
  showChat,
} from './conversations';
import { keepDraft } from './drafts';
import { insertEmoji, toggleEmojiPicker } from './emoji-picker';
import { copyMessage, deleteMessage, messageWith, react } from './message-changes';
import { askForNotices, hideNotice } from './message-notice';
import { onOutboxChange, sendMessage } from './outbox';
import { currentSong, playSharedSong } from './shared-songs';
import { showUnread, startUnread } from './unread';

const FETCH_EVERY = 2500;
/** The list comes with every so many of these. */
const LIST_EVERY = 4;

let poll: Poll | undefined;
let ticks = 0;

/** Runs while the view shows, and anybody sees it. */
async function tick(): Promise<void> {
  if (!isChatOpen()) {
    poll?.stop();
    poll = undefined;
    return;
  }
  if (!isChatSeen()) return;
  const { open } = chat();
  const isListDue = ticks++ % LIST_EVERY === 0;
  await Promise.all([open && fetchMessages(open, ticks === 1), isListDue && loadList().then(drawList)]);
}

async function deliver(conversation: Conversation, text: string, song: SharedSong | null): Promise<void> {
  const isTaken = await sendMessage(conversation, text, song);
  // The list shows it as if it had been.
  if (!isTaken && (await loadList())) drawList();
}

/** What stands in the field, unless a text is given, with the song that waits. */
function send(text?: string): void {
  const { open } = chat();
  if (!open) return;
  const written = text ?? byId('chatText', HTMLTextAreaElement).value.trim();
  const song = text === undefined ? open.share : null;
  if (!written && !song) return;
  if (text === undefined) {
    open.share = null;
    keepDraft(open.id, '');
  }
  void deliver(open, written, song);
  const last = { text: written, at: Date.now() / 1000, mine: true, deleted: false };
  const mine = chat();
  const { id, name, avatar } = open;
  mine.list = [{ id, name, avatar, unread: 0, last }, ...mine.list.filter((entry) => entry.id !== id)];
  drawList();
  drawMessages(undefined, true);
  drawComposer();
  byId('chatText').focus();
}

function shareSong(isSentAtOnce: boolean): void {
  const { open } = chat();
  const song = currentSong();
  if (!open) return;
  if (!song) {
    page.showToast(t('Gerade läuft kein Song'));
    return;
  }
  open.share = open.share && !isSentAtOnce ? null : song;
  drawComposer();
  byId('chatText').focus();
  if (isSentAtOnce) send();
}

const onTextKey: Action = ({ event }) => {
  if (!(event instanceof KeyboardEvent) || event.key !== 'Enter' || event.shiftKey || event.isComposing)
    return;
  event.preventDefault();
  send();
};

const openProfile: Action = ({ element }) => {
  const { open } = chat();
  if (open) openCard(open.id, element, friendWith(open.id));
};

function listenAlong(): void {
  const { open } = chat();
  const friend = open && friendWith(open.id);
  if (!friend) return;
  if (isHeard(friend)) stopListenAlong();
  else {
    followUser(friend.id, friend.name);
    page.showToast(t('Du hörst jetzt mit'));
  }
  drawHeader();
}

const emojiOf = (element: HTMLElement) => element.dataset['emoji'] ?? '';

const actions: Record<string, Action> = {
  open: ({ index }) => openConversation(index),
  back: closeConversation,
  search: ({ element }) => {
    chat().query = element instanceof HTMLInputElement ? element.value.trim().toLowerCase() : '';
    drawList();
  },
  type: () => {
    const { open } = chat();
    if (open) noteTyping(open);
  },
  'text-key': onTextKey,
  send: () => send(),
  quick: ({ element }) => send(element.dataset['text']),
  older: () => void loadOlder(),
  retry: () => {
    const { open } = chat();
    if (open) void fetchMessages(open, true);
    if (chat().listProblem) void loadList().then(drawList);
  },
  profile: openProfile,
  listen: listenAlong,
  emoji: toggleEmojiPicker,
  insert: ({ element }) => insertEmoji(emojiOf(element)),
  song: () => shareSong(false),
  'send-song': (call) => !isSecondClick(call) && shareSong(true),
  'drop-song': () => {
    const { open } = chat();
    if (open) open.share = null;
    drawComposer();
    byId('chatText').focus();
  },
  play: ({ index }) => {
    const song = messageWith(index)?.track;
    if (song) void playSharedSong(song);
  },
  // The second half of a double click would take it back.
  react: (call) => !isSecondClick(call) && void react(call.index, emojiOf(call.element)),
  copy: ({ index }) => void copyMessage(index),
  delete: ({ index }) => void deleteMessage(index),
};

export function startChat(): void {
  const { tab, view, setBadge } = addTab(...CHATS);
  render(
    view,
    html`<div class="chat">
      <section class="chat-side">
        <div class="line chat-title"><h1>Chats</h1><b class="badge count no-i18n" id="chatTotal"></b></div>
        <div class="search">${searchIcon}<input type="search" id="chatSearch" data-input="search" placeholder="Freunde suchen …" spellcheck="false" /></div>
        <div class="chat-list"><div id="chatList"></div><div id="chatListNote"></div></div>
      </section>
      <section class="chat-main" id="chatMain"></section>
    </div>`,
  );
  handleActions(view, actions);
  watchWidth(view);
  // Whoever presses a button while writing goes on writing.
  view.addEventListener('mousedown', (event) => {
    const isButton = event.target instanceof Element && event.target.closest('.chat-main button');
    if (isButton && document.activeElement?.id === 'chatText') event.preventDefault();
  });
  startList();
  startUnread(setBadge);
  tab.hidden = !authToken();
  onNearOldest(() => void loadOlder());
  onOutboxChange((friendId) => {
    if (chat().open?.id !== friendId) return;
    drawMessages();
    drawComposer();
  });
  view.addEventListener('shown', () => {
    drawConversation();
    drawList();
    ticks = 0;
    if (poll) poll.now();
    else poll = startPoll(tick, { every: FETCH_EVERY, hidden: 'pause' });
  });
  onPlayingChange(() => isChatOpen() && drawHeader());
  view.addEventListener('focusin', askForNotices, { once: true });
  window.addEventListener('kavoron-friends', ({ detail }) => void takeFriends(detail));
  onSignInChange((user) => {
    tab.hidden = user === null;
    byId('chatSearch', HTMLInputElement).value = '';
    hideNotice();
    showUnread(0);
    // At the page's start they may have come before this module.
    void takeFriends(friendsData() ?? {});
    drawConversation();
    drawList();
  });
  window.KavoronChat = {
    open: openConversation,
    show: showChat,
    close: closeConversation,
    list: () => openConversation(null),
  };
}
