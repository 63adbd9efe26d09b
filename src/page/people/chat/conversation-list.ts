/** The left side of the chat: the conversations, and friends with whom there is none yet. */

import { authToken } from '../../core/session';
import { t } from '../../core/text';
import type { FriendEntry } from '../../facades/people';
import { listOf } from '../../server/replies';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { waitingNote } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { usersIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { friendsData, friendWith } from '../friends-data/friends-data';
import { type ChatConversation, summaryOf } from './chat-records';
import { ask, FETCH_TIME } from './chat-requests';
import { chat } from './chat-state';
import { timeAgo } from './chat-times';
import { faceOf, flairOf } from './faces';

type Entry = Pick<ChatConversation, 'id' | 'name' | 'avatar'> & Partial<ChatConversation>;

/** What a friend does, as the list says it, or with a verb the header. */
export function presenceLine(friend: FriendEntry | undefined, verb = ''): Markup {
  if (friend?.playing && friend.track) {
    return html`<span class="accent">🎵 ${verb} <span class="no-i18n">${friend.track}</span></span>`;
  }
  const text = friend?.online ? t('Online') : t('Offline');
  return friend?.online && verb ? html`<span class="accent">${text}</span>` : html`${text}`;
}

function subLine({ id, last }: Entry): Markup {
  const { open } = chat();
  if (open?.id === id && open.isTyping) return html`<span class="accent">${t('schreibt …')}</span>`;
  if (!last) return presenceLine(friendWith(id));
  const text = last.deleted ? t('Nachricht gelöscht') : summaryOf(last);
  return html`${last.mine && `${t('Du')}: `}<span class="${!last.deleted && 'no-i18n'}">${text}</span>`;
}

const countText = (count: number) => (count > 99 ? '99+' : String(count));

function row(entry: Entry): Markup {
  const { id, name, last, unread = 0 } = entry;
  const look = [unread > 0 && 'unread', chat().open?.id === id && 'on'].filter(Boolean).join(' ');
  return html`<button type="button" class="row ${look}" data-click="open ${id}">
    ${faceOf(entry, 46)}
    <span class="row-text">
      <span class="line"><b class="row-title no-i18n">${name}</b>${flairOf(id, 15, 1)}</span>
      <span class="row-sub">${subLine(entry)}</span>
    </span>
    <span class="chat-row-end no-i18n">${last && html`<time>${timeAgo(last.at)}</time>`}${unread > 0 && html`<b class="badge count">${countText(unread)}</b>`}</span>
  </button>`;
}

const byPresence = (one: FriendEntry, other: FriendEntry) =>
  Number(other.online) - Number(one.online) || one.name.localeCompare(other.name);

function emptyNote(): Markup {
  const { query, listProblem } = chat();
  if (query) return html`<div class="empty">${usersIcon}<h3>${t('Niemand gefunden')}</h3></div>`;
  if (listProblem !== '') return waitingNote(listProblem && t(listProblem));
  return html`<div class="empty">${usersIcon}<h3>${t('Noch keine Freunde')}</h3>
    <p>${t('Füg Freunde hinzu – dann könnt ihr hier schreiben.')}</p></div>`;
}

let rows: readonly Markup[] = [];
let shownRows: GrowingList;

export function startList(): void {
  shownRows = createGrowingList(byId('chatList'), (index) => rows[index] ?? html``);
}

export function drawList(): void {
  const { list, query } = chat();
  const matches = ({ name }: Entry) => name.toLowerCase().includes(query);
  const conversations = list.filter(matches);
  const others = (friendsData()?.friends ?? [])
    .filter((friend) => !list.some(({ id }) => id === friend.id) && matches(friend))
    .toSorted(byPresence);
  const separator = conversations.length > 0 ? t('Neuer Chat') : t('Freunde');
  rows = [
    ...conversations.map(row),
    ...(others.length > 0 ? [html`<div class="label">${separator}</div>`] : []),
    // Their `unread` and the like belong to the friends' own list.
    ...others.map(({ id, name, avatar }) => row({ id, name, avatar })),
  ];
  shownRows.show(rows.length);
  redraw(byId('chatListNote'), rows.length > 0 ? html`` : emptyNote());
  const total = list.reduce((sum, { unread }) => sum + unread, 0);
  redrawText(byId('chatTotal'), total > 0 ? String(total) : '');
}

/** Takes the list that the server gives; a failed answer leaves the one that is there. */
export async function loadList(): Promise<boolean> {
  const mine = chat();
  if (!authToken()) return false;
  const reply = await ask<{ chats: readonly ChatConversation[] }>('/api/chat', { timeLimit: FETCH_TIME });
  if (reply.ok) mine.list = listOf(reply.chats, { id: 'number', name: 'string' });
  mine.listProblem = reply.ok ? '' : reply.error || 'Server nicht erreichbar';
  return reply.ok && mine === chat();
}
