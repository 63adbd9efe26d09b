/** The right side of the chat: the open conversation, or what there is to do without one. */
import { t } from '../../core/text';
import { waitingNote } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { arrowLeftIcon, chatIcon, headphonesIcon, stopIcon, userIcon } from '../../ui/markup/icons';
import { html, type Markup, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { friendWith } from '../friends-data/friends-data';
import { isHeard, offersListening } from '../listen-along/hear-along';
import { summaryOf } from './chat-records';
import { type Conversation, chat } from './chat-state';
import { composerView, drawComposer } from './composer';
import { presenceLine } from './conversation-list';
import { closeEmojiPicker } from './emoji-picker';
import { faceOf, flairOf } from './faces';
import { checkMessageActions, hideMessageActions, startMessageActions } from './message-actions';
import { waitingFor } from './outbox';
import { currentSong } from './shared-songs';
import { createThread, type Thread } from './thread';

const emptyView = (): Markup =>
  html`<div class="empty">${chatIcon}<h3>${t('Deine Chats')}</h3>
    <p>${t('Schreib deinen Freunden, teil den Song, der gerade läuft, und reagier auf Nachrichten.')}</p></div>`;

let thread: Thread | undefined;
/** What the main side was drawn for. */
let drawn: { conversation: Conversation; foot: Foot } | undefined;

type Foot = 'field' | 'closed' | 'nothing';

const footOf = ({ canSend, problem }: Conversation): Foot =>
  problem ? 'nothing' : canSend ? 'field' : 'closed';

const footView: Readonly<Record<Foot, () => Markup>> = {
  field: composerView,
  closed: () =>
    html`<p class="chat-closed">${t('Ihr seid keine Freunde mehr – neue Nachrichten gehen nicht.')}</p>`,
  nothing: () => html``,
};

export function drawConversation(): void {
  const { open } = chat();
  const main = byId('chatMain');
  byId('view-chats').classList.toggle('reading', open !== undefined);
  if (!open) {
    if (drawn || main.childElementCount === 0) clear(main);
    return;
  }
  const foot = footOf(open);
  const isSame = drawn?.conversation === open;
  if (!isSame) build(main, open);
  let losesKeyboard = false;
  if (!isSame || drawn?.foot !== foot) {
    closeEmojiPicker();
    losesKeyboard = foot !== 'field' && byId('chatFoot').contains(document.activeElement);
    render(byId('chatFoot'), footView[foot]());
    // A touch screen's keyboard would hide what was written.
    if (foot === 'field' && !matchMedia('(hover: none)').matches)
      byId('chatText').focus({ preventScroll: true });
  }
  drawn = { conversation: open, foot };
  drawHeader();
  drawMessages();
  drawComposer();
  if (losesKeyboard) {
    const retry = main.querySelector<HTMLElement>('[data-click="retry"]');
    (retry ?? byId('chatScroll')).focus({ preventScroll: true });
  }
}

function clear(main: HTMLElement): void {
  closeEmojiPicker();
  drawn = undefined;
  delete main.dataset['fid'];
  render(main, emptyView());
}

function build(main: HTMLElement, { id }: Conversation): void {
  hideMessageActions();
  main.dataset['fid'] = String(id);
  render(
    main,
    html`<header class="chat-head" id="chatHead"></header>
      <div class="chat-scroll" id="chatScroll" role="group" tabindex="0" aria-label="${t('Chat')}">
        <div class="chat-thread" id="chatThread">
          <div id="chatOlder"></div><div id="chatMessages"></div><div id="chatTail"></div>
        </div>
      </div>
      <div class="heard-only no-i18n" id="chatHeard" role="status"></div>
      <div id="chatFoot"></div>`,
  );
  thread = createThread(byId('chatMessages'));
  startMessageActions(byId('chatScroll'));
  watchForOlder();
}

export function drawHeader(): void {
  const { open } = chat();
  if (!open || !drawn) return;
  const { id, name, isTyping } = open;
  const friend = friendWith(id);
  const isListening = friend !== undefined && isHeard(friend);
  const listen = t(isListening ? 'Mithören beenden' : 'Mithören');
  redraw(
    byId('chatHead'),
    html`<button type="button" class="icon-btn chat-back" data-click="back" title="${t('Zurück')}">${arrowLeftIcon}</button>
      <button type="button" class="chat-who" data-click="profile">
        ${faceOf(open, 44)}
        <span class="row-text">
          <span class="line"><b class="row-title no-i18n">${name}</b>${flairOf(id, 17, 3)}</span>
          <span class="row-sub">${isTyping ? html`<span class="accent">${t('schreibt …')}</span>` : presenceLine(friend, t('hört'))}</span>
        </span>
      </button>
      ${friend && offersListening(friend) && html`<button type="button" class="btn secondary small" data-click="listen" title="${listen}" aria-label="${listen}">${isListening ? stopIcon : headphonesIcon}<span>${listen}</span></button>`}
      <button type="button" class="icon-btn" data-click="profile" title="${t('Profil')}">${userIcon}</button>`,
  );
}

const greeting = (conversation: Conversation): Markup =>
  html`<div class="chat-greeting">${faceOf(conversation, 84)}<h3 class="no-i18n">${conversation.name}</h3>
    <p>${t('Noch keine Nachrichten.')}</p>
    ${
      footOf(conversation) === 'field' &&
      html`<p>${t('Sag Hallo!')}</p>
      <div class="line wrap">
        <button type="button" class="chip" data-click="quick" data-text="👋">👋 ${t('Hallo!')}</button>
        <button type="button" class="chip" data-click="quick" data-text="🎧 ${t('Was hörst du gerade?')}">🎧 ${t('Was hörst du gerade?')}</button>
        ${currentSong() && html`<button type="button" class="chip" data-click="send-song">🎵 ${t('Meinen Song teilen')}</button>`}
      </div>`
    }</div>`;

function receipt({ messages, readUpTo }: Conversation, isWaiting: boolean): Markup | undefined {
  const last = messages.at(-1);
  if (isWaiting) return html`<div class="chat-receipt">${t('Wird gesendet …')}</div>`;
  if (!last?.mine || last.deleted) return undefined;
  return last.id <= readUpTo
    ? html`<div class="chat-receipt read">✓✓ ${t('Gelesen')}</div>`
    : html`<div class="chat-receipt">✓ ${t('Gesendet')}</div>`;
}

const NOTHING_FRESH: ReadonlySet<number> = new Set();
/** So near its end, in pixels, the reader follows what comes. */
const NEAR_END = 80;

/** Where the reader is stays in place, unless it is the end. */
export function drawMessages(fresh = NOTHING_FRESH, toEnd = false): void {
  const { open } = chat();
  if (!open || drawn?.conversation !== open) return;
  const waiting = waitingFor(open);
  const shown = [...open.messages, ...waiting];
  // The area is laid out from its end, so that is where it stands at 0.
  const scroll = byId('chatScroll');
  const { scrollTop } = scroll;
  const follows = scrollTop < 0 && (toEnd || scrollTop > -NEAR_END);
  scroll.classList.toggle('blank', shown.length === 0);
  thread?.show(shown, open.reactions, faceOf(open, 30, true), fresh);
  checkMessageActions();
  const heard = shown.filter(({ id, mine }) => !mine && fresh.has(id)).map(summaryOf);
  if (heard.length > 0) byId('chatHeard').textContent = `${open.name}: ${heard.join('\n')}`;
  redraw(
    byId('chatOlder'),
    html`${open.hasOlder && html`<button type="button" class="btn quiet small" data-click="older">${t('Ältere Nachrichten laden')}</button>`}`,
  );
  redraw(
    byId('chatTail'),
    html`${shown.length === 0 && (open.isLoaded ? greeting(open) : waitingNote(open.problem ? t(open.problem) : undefined))}
      ${receipt(open, waiting.length > 0)}
      ${open.isTyping && html`<div class="chat-typing"><i></i><i></i><i></i></div>`}`,
  );
  if (follows) scroll.scrollTop = 0;
}

let askForOlder = () => {};

/** Calls back when the reader comes near the oldest message that is there. */
export function onNearOldest(listener: () => void): void {
  askForOlder = listener;
}

let nearOldest: IntersectionObserver | undefined;

function watchForOlder(): void {
  nearOldest?.disconnect();
  nearOldest = new IntersectionObserver(
    (entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting) && chat().open?.hasOlder) askForOlder();
    },
    { root: byId('chatScroll'), rootMargin: '900px 0px' },
  );
  nearOldest.observe(byId('chatOlder'));
}

/** Looks again whether there is room for more. */
export function watchOn(): void {
  const top = document.getElementById('chatOlder');
  if (!top) return;
  nearOldest?.unobserve(top);
  nearOldest?.observe(top);
}
