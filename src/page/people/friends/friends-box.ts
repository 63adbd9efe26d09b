/** The friends' box in the sidebar: who is there, what they hear, and the quick ways to them. */
import './friends-box.css';
import { haptic } from '../../core/haptic';
import { whenOffered } from '../../core/started';
import { readText, writeText } from '../../core/storage';
import { t, tf } from '../../core/text';
import type { FriendEntry, FriendsResponse } from '../../facades/people';
import { addSidebarBox } from '../../frame/sidebar/sidebar';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  broadcastIcon,
  chatIcon,
  chevronDownIcon,
  closeIcon,
  headphonesIcon,
  userPlusIcon,
  usersIcon,
} from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redrawParts } from '../../ui/markup/redraw';
import { flairMarkup } from '../badges/badge-pictures';
import { friendsData, friendWith, hasChat } from '../friends-data/friends-data';
import { isHeard, offersListening } from '../listen-along/hear-along';
import { openCard } from '../profiles/profile-card';
import { faceOf, friendSub } from './friend-presence';
import { openFriends } from './friends-page';
import { canInvite, invite, toggleListen } from './listen-friends';

const COLLAPSED_KEY = 'kavoron_friends_collapsed';
const LONGEST = 40;

let collapsed = readText(COLLAPSED_KEY) === '1';

const isCompact = () => document.body.dataset['sidebar'] === 'compact';

const countText = (count: number) => (count > 9 ? '9+' : String(count));

const countMark = (count: number) =>
  count > 0 && html`<i class="badge count kf-count no-i18n" aria-hidden="true">${countText(count)}</i>`;

function headParts({ friends, incoming, chat_unread: unread }: FriendsResponse): (Markup | false)[] {
  const requests = incoming.length;
  const online = friends.filter((friend) => friend.online).length;
  return [
    html`<button type="button" class="kf-title" data-click="fold" aria-expanded="${String(!collapsed)}">
      ${usersIcon}<b class="full-only">${t('Freunde')}</b><span class="full-only">${tf('· {0} online', online)}</span>
    </button>`,
    hasChat() &&
      html`<button type="button" class="icon-btn small full-only" data-click="chats" title="${t('Chats')}">${chatIcon}${countMark(unread)}</button>`,
    html`<button type="button" class="icon-btn small full-only" data-click="add" title="${requests > 0 ? t('Freundschaftsanfragen') : t('Freund hinzufügen')}">${userPlusIcon}${countMark(requests)}</button>`,
    html`<button type="button" class="icon-btn small full-only kf-fold" data-click="fold" tabindex="-1" aria-hidden="true">${chevronDownIcon}</button>`,
  ];
}

function tipOf(friend: FriendEntry): string {
  const { name, track, online } = friend;
  if (track) {
    // A click on the small picture is the only way to its music.
    return isCompact() && offersListening(friend)
      ? tf('{0} – hört {1} (Klick: mithören)', name, track)
      : tf('{0} – hört {1}', name, track);
  }
  return online ? tf('{0} – online', name) : name;
}

/** At most one, since there is little room. */
function quickButton(friend: FriendEntry): Markup | false {
  const { id, name, unread, online } = friend;
  const button = (action: string, tip: string, icon: Markup, extraClass = '') =>
    html`<button type="button" class="icon-btn small kf-quick full-only ${extraClass}" data-click="${action} ${id}" title="${tip}">${icon}</button>`;
  if (isHeard(friend)) return button('listen', t('Mithören beenden'), closeIcon, 'accent kf-stays');
  if (offersListening(friend)) return button('listen', tf('Bei {0} mithören', name), headphonesIcon);
  if (online && canInvite()) return button('invite', tf('{0} zum Mithören einladen', name), broadcastIcon);
  return hasChat() && unread === 0 && button('chat', tf('{0} schreiben', name), chatIcon);
}

function unreadLine(unread: number): Markup {
  const text = unread === 1 ? t('neue Nachricht') : tf('{0} neue Nachrichten', unread);
  return html`<span class="kf-hears">💬 <span class="cut">${text}</span></span>`;
}

function rowView(friend: FriendEntry): Markup {
  const { id, name, flair, unread, online, playing } = friend;
  const marks = [!online && 'away', playing && 'playing', unread > 0 && 'unread'].filter(Boolean).join(' ');
  return html`<li class="kf-row ${marks}">
    <button type="button" class="kf-friend no-i18n" data-click="friend ${id}" title="${tipOf(friend)}">
      ${faceOf(friend, isCompact() ? 32 : 26, online)}
      <span class="kf-text full-only">
        <span class="kf-friend-name"><span class="cut">${name}</span>${flairMarkup(flair, 15, { max: 2 })}</span>
        <span class="kf-sub cut">${unread > 0 ? unreadLine(unread) : friendSub(friend)}</span>
      </span>
    </button>
    ${hasChat() && unread > 0 && html`<button type="button" class="badge count kf-count full-only no-i18n" data-click="chat ${id}" title="${tf('{0} schreiben', name)}">${unread}</button>`}
    ${quickButton(friend)}
  </li>`;
}

const nobody = (): Markup => html`<li class="kf-nobody full-only">${t('Noch keine Freunde.')}<br />
  <bdi><button type="button" class="kf-link" data-click="add">${t('Freund hinzufügen')}</button> ${t('und zusammen hören.')}</bdi></li>`;

export function drawBox(): void {
  const data = friendsData();
  const box = byId('kavFriends');
  box.hidden = !data;
  if (!data) return;
  box.classList.toggle('folded', collapsed);
  redrawParts(byId('kfHead'), () => headParts(data));
  const { friends } = data;
  redrawParts(byId('kfList'), () => {
    if (collapsed) return [];
    return friends.length > 0 ? friends.slice(0, LONGEST).map(rowView) : [nobody()];
  });
}

function openFriend(id: number, row: HTMLElement): void {
  const friend = friendWith(id);
  if (!friend) return;
  if (isCompact() && offersListening(friend)) toggleListen(id);
  else openCard(id, row, friend);
}

function fold(): void {
  haptic(8);
  collapsed = !collapsed;
  writeText(COLLAPSED_KEY, collapsed ? '1' : '0');
  drawBox();
}

export function startFriendsBox(): void {
  const box = create(html`<section class="kf-box" id="kavFriends" aria-label="Freunde" hidden>
    <div class="kf-head" id="kfHead"></div>
    <ul class="kf-list" id="kfList" data-tips="beside"></ul>
  </section>`);
  addSidebarBox(box, 90);
  handleActions(box, {
    fold,
    add: openFriends,
    chats: () => whenOffered('KavoronChat', (chat) => chat.list()),
    chat: ({ index }) => whenOffered('KavoronChat', (chat) => chat.open(index, friendWith(index))),
    listen: ({ index }) => toggleListen(index),
    invite: ({ index }) => void invite(index),
    friend: ({ index, element }) => openFriend(index, element),
  });
  new MutationObserver(drawBox).observe(document.body, { attributeFilter: ['data-sidebar'] });
}
