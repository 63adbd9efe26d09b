/**
 * The chat beside a broadcast: viewers write, and moderators take messages and writers out.
 *
 *     const chat = makeChat(host);
 *     chat.start(djId);
 */
import './live-chat.css';
import { page, state } from '../../core/page';
import { type Poll, startPoll } from '../../core/poll';
import { route } from '../../core/request';
import { onSignInChange } from '../../core/session';
import { t } from '../../core/text';
import { listOf } from '../../server/replies';
import { handleActions } from '../../ui/markup/actions';
import { chatIcon, closeIcon, volumeOffIcon } from '../../ui/markup/icons';
import { create, html, render } from '../../ui/markup/markup';
import { avatarMarkup } from './on-air-parts';
import { askOnAir } from './on-air-request';

interface LiveChatMessage {
  /** Grows with each message. */
  id: number;
  /** The writer's user id. */
  uid: number;
  name: string;
  avatar?: string | null;
  text: string;
  dj?: boolean;
}

/**
 * As the server should send it; look still sets defaults for what is absent.
 */
interface LiveChatReply {
  live: boolean;
  mod: boolean;
  muted: boolean;
  /** The ids of messages that were taken out. */
  deleted: number[];
  /** From the oldest on. */
  messages: LiveChatMessage[];
}

export interface LiveChat {
  /** Shows the DJ's chat; one that shows already goes on. */
  start(djId: number, moderates?: boolean): void;
  /** What was written stays. */
  stop(): void;
  /** Shows a text in the messages' place. */
  idle(text: string): void;
}

/**
 * One stay in one chat. Each start makes a new object, so comparing it after a wait tells whether
 * the answer still belongs to the chat on show, even if the same DJ was opened again.
 */
interface Session {
  djId: number;
  moderates: boolean;
  /** The newest message. */
  last: number;
  muted: boolean;
  poll?: Poll;
}

/**
 * Milliseconds between two looks for new messages.
 */
const PACE = 2500;
const MOST_MESSAGES = 200;
/** In pixels: who has scrolled further up is reading, and stays there. */
const NEAR_END = 60;

/**
 * A DJ's message gets a tag instead of the tools, so it can't be deleted or its writer muted from
 * here.
 */
const messageRow = ({ name, avatar, text, dj }: LiveChatMessage) => html`<li class="${dj && 'dj'}">
    ${avatarMarkup({ name, avatar })}
    <p>${dj && html`<span class="oa-tag">DJ</span> `}<bdi class="oa-writer no-i18n">${name}</bdi> <bdi class="selectable no-i18n">${text}</bdi></p>
    ${
      !dj &&
      html`<span class="oa-tools">
        <button type="button" class="icon-btn small" data-click="delete" title="${t('Löschen')}">${closeIcon}</button>
        <button type="button" class="icon-btn small" data-click="mute" title="${t('Stummschalten')}">${volumeOffIcon}</button>
      </span>`
    }
  </li>`;

/**
 * A poll calls look, which asks for what came after the newest known message and changes the rows.
 * Sending and moderating go to the server first, and the list follows only its answer.
 */
export function makeChat(host: HTMLElement): LiveChat {
  host.classList.add('oa-chat');
  render(
    host,
    html`<ol aria-live="polite" aria-label="Live-Chat"></ol><div class="empty" hidden>${chatIcon}<p></p></div>
      <p class="oa-muted" role="status" hidden></p>
      <form class="line" data-submit="send">
        <input class="field" maxlength="200" autocomplete="off" aria-label="Nachricht" />
        <button class="btn">Senden</button>
      </form>`,
  );
  const part = <E extends Element>(selector: string) => host.querySelector(selector) as E;
  const list = part<HTMLElement>('ol');
  const note = part<HTMLElement>('.empty');
  const field = part<HTMLInputElement>('input');
  // Must be fetched while the list is empty: message rows stand before the form and bring buttons
  // of their own, which this selector would find first.
  const button = part<HTMLButtonElement>('button');

  let session: Session | undefined;
  // By message id, in the order of arrival, on which the trimming in look relies.
  let rows = new Map<number, { row: HTMLElement; writer: number }>();
  let isAtEnd = true;

  // Brings the field in line with session, sign-in and mute, so it has to be called after a change
  // to any of them. A mute counts only for somebody signed in; signed out, the request to sign in
  // is shown instead.
  function allowWriting(): void {
    const signedIn = state.currentAuthUser !== null;
    const isMuted = signedIn && session?.muted === true;
    field.disabled = button.disabled = !session || !signedIn || isMuted;
    if (!session) field.placeholder = '';
    else if (!signedIn) field.placeholder = t('Zum Schreiben bitte anmelden');
    else if (isMuted) field.placeholder = t('Der DJ hat dich im Chat stummgeschaltet.');
    else field.placeholder = t('Nachricht schreiben …');
    // The field is too narrow for the reason, which stands in its place.
    const reason = part<HTMLElement>('.oa-muted');
    reason.textContent = isMuted ? field.placeholder : '';
    reason.hidden = !isMuted;
    part<HTMLElement>('form').hidden = isMuted;
  }

  // The newest id isn't reset here, as it belongs to the session: a new start begins at 0 by
  // itself.
  function clear(text: string): void {
    rows = new Map();
    list.replaceChildren();
    part('.empty > p').textContent = t(text);
    note.hidden = false;
    isAtEnd = true;
  }

  function scrollToEnd(): void {
    isAtEnd = true;
    list.scrollTop = list.scrollHeight;
  }

  function add(message: LiveChatMessage): void {
    const row = create(messageRow(message));
    // messageOf reads the id back from here when a tool in the row is clicked.
    row.dataset['id'] = String(message.id);
    rows.set(message.id, { row, writer: message.uid });
    list.append(row);
  }

  // An id without a row does nothing, so the server may name messages that were trimmed or never
  // shown.
  function remove(id: number): void {
    rows.get(id)?.row.remove();
    rows.delete(id);
  }

  async function look(mine: Session): Promise<void> {
    const path = route`/api/onair/chat/${mine.djId}?after=${mine.last}`;
    const reply = await askOnAir<LiveChatReply>(path);
    // Dropped when the chat has changed, the request failed or the DJ isn't live. The newest id
    // stays as it was, so the next look asks for the same messages again.
    if (mine !== session || !reply.ok || !reply.live) return;
    const { mod = false, muted = false, deleted = [] } = reply;
    const messages = listOf(reply.messages, { id: 'number', name: 'string', text: 'string' });
    // Either is enough: the server's word, or that of the caller who started the chat.
    host.classList.toggle('moderated', mod || mine.moderates);
    if (muted !== mine.muted) {
      mine.muted = muted;
      allowWriting();
    }
    // Comes before the return below, since messages can be taken out without new ones arriving.
    for (const id of deleted) remove(id);
    if (messages.length === 0) return;
    note.hidden = true;
    for (const message of messages) add(message);
    // Relies on the server's order from oldest to newest; the next look asks for what comes after
    // this id.
    mine.last = messages.at(-1)?.id ?? mine.last;
    // With 202 rows this takes the first 2; with 200 or fewer the slice is empty.
    for (const id of [...rows.keys()].slice(0, -MOST_MESSAGES)) remove(id);
    // Comes after adding and trimming, when the list has its final height. Someone reading further
    // up isn't moved.
    if (isAtEnd) scrollToEnd();
  }

  async function send(): Promise<void> {
    const mine = session;
    const text = field.value.trim();
    if (text === '' || !mine) return;
    // Emptied before the request, so that a second submit has nothing to send and the user can go
    // on typing.
    field.value = '';
    const { ok, error } = await askOnAir(route`/api/onair/chat/${mine.djId}`, { json: { text } });
    if (!ok) {
      page.showToast(error ?? t('Fehler'));
      // What has been typed since stays too.
      if (mine === session) field.value = [text, field.value].filter(Boolean).join(' ');
      return;
    }
    // The message was sent, but another chat is on show now and shall not be scrolled for it.
    if (mine !== session) return;
    scrollToEnd();
    // The sent message isn't added here but comes with this early look, with the id the server
    // gave it.
    mine.poll?.now();
  }

  /** Says whether the server has done it. */
  async function moderate(change: object): Promise<boolean> {
    const mine = session;
    if (!mine) return false;
    const { ok, error } = await askOnAir(route`/api/onair/chat/${mine.djId}/mod`, { json: change });
    if (!ok) page.showToast(error ?? t('Fehler'));
    // False after a change of chat even if the server has done it, because the rows on show are
    // then another chat's.
    return ok && mine === session;
  }

  async function mute(id: number): Promise<void> {
    // Read before the question: the row may be trimmed while the dialog is open, and the writer
    // must still be known.
    const writer = rows.get(id)?.writer;
    const question = t('Diese Person im Chat stummschalten? Ihre Nachrichten verschwinden.');
    if (writer === undefined || !(await page.showConfirm(question, t('Live-Chat')))) return;
    if (!(await moderate({ mute: writer, on: true }))) return;
    // A Map allows deleting entries while it is being gone through.
    for (const [other, row] of rows) if (row.writer === writer) remove(other);
  }

  const messageOf = (element: HTMLElement) => Number(element.closest('li')?.dataset['id']);
  handleActions(host, {
    send({ event }) {
      // Otherwise the browser would submit the form itself and load the page anew.
      event.preventDefault();
      void send();
    },
    async delete({ element }) {
      const id = messageOf(element);
      if (await moderate({ delete: id })) remove(id);
    },
    mute: ({ element }) => void mute(messageOf(element)),
  });
  list.addEventListener('scroll', () => {
    // With a height of 1000 and 400 of it visible, a scroll position of 550 leaves 50 and counts
    // as the end; 520 leaves 80 and doesn't.
    isAtEnd = list.scrollHeight - list.scrollTop - list.clientHeight <= NEAR_END;
  });
  // While the chat is hidden it has no end to scroll to.
  new ResizeObserver(() => isAtEnd && scrollToEnd()).observe(list);
  onSignInChange(allowWriting);

  const chat: LiveChat = {
    start(djId, moderates = false) {
      // The running session keeps its messages and its moderates; a different value passed now has
      // no effect.
      if (session?.djId === djId) return;
      chat.stop();
      const mine: Session = { djId, moderates, last: 0, muted: false };
      // Set before allowWriting and the poll, which both go by the current session.
      session = mine;
      host.classList.toggle('moderated', moderates);
      clear('Noch keine Nachrichten – sag Hallo! 👋');
      allowWriting();
      mine.poll = startPoll(() => look(mine), { every: PACE, hidden: 'pause' });
    },
    stop() {
      session?.poll?.stop();
      // Answers still under way find another session and are dropped.
      session = undefined;
    },
    idle(text) {
      // Stopping comes first, so that no late answer adds rows under the text, and allowWriting
      // then finds no session and locks the field.
      chat.stop();
      clear(text);
      allowWriting();
    },
  };
  return chat;
}
