// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { API, page, provide, state } from '../../core/page';
import type { RequestOptions } from '../../core/request';
import { setAuthUser, storeToken } from '../../core/session';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { loadFriends } from '../friends-data/friends-data';
import { followUser, stopListenAlong } from '../listen-along/following';
import type { ChatMessage } from './chat-records';
import { isOnlyEmoji, linkify } from './message-view';
import { findSong, playSharedSong } from './shared-songs';
import { createThread, placeOf } from './thread';

vi.mock('../listen-along/following');

const message = (id: number, text: string, mine = false, at = id): ChatMessage => ({
  id,
  text,
  mine,
  at,
  track: null,
  deleted: false,
});

/** What the server holds of the conversation with friend 2. */
let stored: ChatMessage[];
let chats: object[];
let asked: string[];
/** Takes the place of the server's own answers. */
let fault: ((path: string, options: RequestOptions) => object | undefined) | undefined;

function answer(path: string, options: RequestOptions): object {
  if (path.endsWith('/typing')) return { ok: true };
  asked.push(`${options.json ? 'POST' : 'GET'} ${path}`);
  const struck = fault?.(path, options);
  if (struck) return struck;
  if (path === '/api/chat') return { ok: true, chats };
  if (options.json) {
    const { text } = options.json as ChatMessage;
    const sent = message((stored.at(-1)?.id ?? 0) + 1, text, true, Date.now() / 1000);
    stored.push(sent);
    return { ok: true, message: sent };
  }
  const after = Number(/after=(\d+)/.exec(path)?.[1] ?? 0);
  return { ok: true, messages: stored.filter(({ id }) => id > after), older: false };
}

const shown = () =>
  [...document.querySelectorAll('.chat-message .chat-bubble > span')].map((text) => text.textContent);
const nextFetch = () => vi.advanceTimersByTimeAsync(2500);
function write(text: string): void {
  const field = byId('chatText', HTMLTextAreaElement);
  field.value = text;
  field.dispatchEvent(new Event('input', { bubbles: true }));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
}
function tellFriends(unread: Record<number, number>): Promise<unknown> {
  const friends = Object.entries(unread).map(([id, count]) => ({ id: Number(id), unread: count }));
  const total = friends.reduce((sum, friend) => sum + friend.unread, 0);
  const detail = { chat: true, chat_unread: total, friends } as never;
  window.dispatchEvent(new CustomEvent('kavoron-friends', { detail }));
  return vi.advanceTimersByTimeAsync(0);
}
const notice = () => document.getElementById('chatNotice')?.querySelector('.row-sub')?.textContent;

beforeAll(async () => {
  vi.useFakeTimers();
  vi.stubGlobal(
    'Audio',
    class extends EventTarget {
      play = async () => {};
    },
  );
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  );
  openEmptyPage();
  await import('../../modules');
  const { startChat } = await import('./chat');
  const { startViews } = await import('../../frame/views/views');
  startViews();
  startChat();
});

beforeEach(async () => {
  stored = [message(1, 'Eins'), message(2, 'Zwei', true)];
  chats = [];
  asked = [];
  fault = undefined;
  provide(page, { request: answerWith(answer), showToast: vi.fn() });
  setAuthUser(null);
  localStorage.clear();
  storeToken('token');
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  window.KavoronChat?.open(2, { name: 'Jonas' });
  await vi.advanceTimersByTimeAsync(0);
});

it('shows a message that the friend wrote just before the own one', async () => {
  stored.push(message(3, 'Drei'));
  write('Vier');
  await vi.advanceTimersByTimeAsync(0);
  expect(shown()).toEqual(['Eins', 'Zwei', 'Vier']);
  await nextFetch();
  expect([shown(), asked.at(-1)]).toEqual([['Eins', 'Zwei', 'Drei', 'Vier'], 'GET /api/chat/2?after=2']);
});

it.each(['before', 'after'])(
  'sends a message once when the connection breaks %s the server has it',
  async (moment) => {
    let isCut = true;
    fault = (_, { json }) => {
      if (!isCut || !json) return isCut ? { ok: false, unanswered: true } : undefined;
      // By a clock that differs from the page's
      if (moment === 'after') stored.push(message(3, 'Hallo', true, Date.now() / 1000 - 3600));
      return { ok: false, unanswered: true };
    };
    write('Hallo');
    write('Noch da?');
    await vi.advanceTimersByTimeAsync(3000);
    expect(shown()).toEqual(['Eins', 'Zwei', 'Hallo', 'Noch da?']);
    isCut = false;
    await vi.advanceTimersByTimeAsync(15_000);
    expect(stored.map(({ text }) => text)).toEqual(['Eins', 'Zwei', 'Hallo', 'Noch da?']);
    expect(shown()).toEqual(['Eins', 'Zwei', 'Hallo', 'Noch da?']);
  },
);

it('sends what was written before the chat had loaded, though it says the same as an old message', async () => {
  let isFirst = true;
  fault = (_, { json }) => {
    if (!json || !isFirst) return undefined;
    isFirst = false;
    return { ok: false, httpStatus: 503 };
  };
  window.KavoronChat?.open(3);
  write('Zwei');
  await vi.advanceTimersByTimeAsync(15_000);
  expect([stored.map(({ text }) => text), shown()]).toEqual(Array(2).fill(['Eins', 'Zwei', 'Zwei']));
});

it('gives back what the server refuses, before what has been begun since', async () => {
  chats = [{ id: 2, name: 'Jonas', unread: 0, last: message(2, 'Zwei', true) }];
  fault = (_, { json }) => (json ? { ok: false, error: 'Zu lang', httpStatus: 400 } : undefined);
  write('Hallo');
  write('Noch da?');
  const field = byId('chatText', HTMLTextAreaElement);
  field.value = 'Und';
  field.dispatchEvent(new Event('input', { bubbles: true }));
  await vi.advanceTimersByTimeAsync(0);
  expect([field.value, shown()]).toEqual(['Hallo\nNoch da?\nUnd', ['Eins', 'Zwei']]);
  expect(page.showToast).toHaveBeenCalledWith('Zu lang');
  expect(byId('chatList').textContent).toContain('Zwei');
});

it('ends hearing along by the button that has begun it', async () => {
  Object.assign(state, { listenAlongState: { active: false } });
  const change = (active: boolean) => () => Object.assign(state, { listenAlongState: { active, userId: 2 } });
  vi.mocked(followUser).mockImplementation(change(true));
  vi.mocked(stopListenAlong).mockImplementation(change(false));
  const friends = [{ id: 2, name: 'Jonas', can_listen: true }];
  fault = (path) => (path === '/api/friends' ? { ok: true, chat: true, friends } : undefined);
  await loadFriends();
  const button = () => document.querySelector<HTMLElement>('#chatHead [data-click="listen"]');
  const names = [button()?.textContent];
  for (const _ of ['start', 'end']) {
    button()?.click();
    names.push(button()?.textContent);
  }
  expect(names).toEqual(['Mithören', 'Mithören beenden', 'Mithören']);
  expect(followUser).toHaveBeenCalledOnce();
});

it('says why a chat cannot be opened, and only the server says that somebody is no friend any more', async () => {
  const main = byId('chatMain');
  const hasField = () => main.querySelector('textarea') !== null;
  // What is typed on while the field goes would have the page's shortcuts act.
  const keyboard = () => document.activeElement?.id || document.activeElement?.textContent;
  fault = () => ({ ok: false, error: 'Server nicht erreichbar' });
  window.KavoronChat?.open(3);
  await vi.advanceTimersByTimeAsync(0);
  expect([hasField(), main.textContent]).toEqual([false, expect.stringContaining('Server nicht erreichbar')]);
  expect([main.textContent, keyboard()]).toEqual([
    expect.not.stringContaining('keine Freunde'),
    'Nochmal versuchen',
  ]);
  fault = undefined;
  await nextFetch();
  expect([hasField(), keyboard()]).toEqual([true, 'chatText']);
  fault = () => ({ ok: true, messages: [], can_send: false });
  await nextFetch();
  expect([hasField(), main.textContent, keyboard()]).toEqual([
    false,
    expect.stringContaining('Ihr seid keine Freunde mehr'),
    'chatScroll',
  ]);
});

it('leaves nothing of a user to the next one, and keeps what was begun for its writer', async () => {
  const field = () => document.querySelector<HTMLTextAreaElement>('#chatText');
  const input = field();
  if (input) input.value = 'Halb fertig';
  input?.dispatchEvent(new Event('input', { bubbles: true }));
  setAuthUser({ id: 9, name: 'Emil', email: '' });
  expect([shown(), field()]).toEqual([[], null]);
  window.KavoronChat?.open(2);
  expect(field()?.value).toBe('');
  setAuthUser({ id: 1, name: 'Lena', email: '' });
  window.KavoronChat?.open(2);
  expect(field()?.value).toBe('Halb fertig');
});

it('tells of new messages only, and of none that the user is reading', async () => {
  chats = [
    { id: 9, avatar: null, unread: 0 },
    { id: 3, name: 'Mira', avatar: null, unread: 1, last: { text: 'Von gestern', at: 1, mine: false } },
    { id: 4, name: 'Emil', avatar: null, unread: 120, last: { text: 'Neu', at: 2, mine: false } },
  ];
  const tab = () => document.querySelector('[data-view="chats"] .badge')?.textContent;
  byId('view-chats').classList.remove('active');
  await tellFriends({ 3: 1 });
  expect([notice(), tab(), document.title]).toEqual([undefined, '1', expect.stringMatching(/^\(1\)/)]);
  await tellFriends({ 3: 1, 4: 120 });
  expect([notice(), tab(), document.title]).toEqual(['Neu', '99+', expect.stringMatching(/^\(121\)/)]);

  window.KavoronChat?.open(4);
  expect(notice()).toBeUndefined();
  expect(document.querySelectorAll('#chatList .row')).toHaveLength(2);
  await tellFriends({ 3: 1, 4: 121 });
  expect(notice()).toBeUndefined();
  await tellFriends({});
  expect([tab(), document.title.startsWith('(')]).toEqual([undefined, false]);
});

it('takes an answer without conversations for an empty list, not for a failure', async () => {
  await tellFriends({});
  chats = undefined as never;
  await tellFriends({ 2: 1 });
  expect(byId('chatListNote').textContent).toContain('Noch keine Freunde');
});

it('reads nothing while the fullscreen player covers it, and comes out from under it', async () => {
  const player = byId('fsPlayer');
  await tellFriends({});
  player.classList.add('show');
  const close = () => {
    player.classList.remove('show');
    leaveLayer();
  };
  const leaveLayer = openLayer(close, { level: 'page', element: player });
  chats = [{ id: 2, name: 'Jonas', avatar: null, unread: 1, last: { text: 'Drei', at: 3, mine: false } }];
  stored.push(message(3, 'Drei'));
  await nextFetch();
  await tellFriends({ 2: 1 });
  expect([shown(), notice()]).toEqual([['Eins', 'Zwei'], 'Drei']);
  document.getElementById('chatNotice')?.click();
  await vi.advanceTimersByTimeAsync(0);
  expect([shown(), player.classList.contains('show')]).toEqual([['Eins', 'Zwei', 'Drei'], false]);
});

it('groups what somebody writes in a row, within five minutes and a day', () => {
  const midnight = new Date(2026, 11, 24).getTime() / 1000;
  const times = [midnight - 700, midnight - 400, midnight - 99, midnight + 1, midnight + 2];
  const messages = times.map((at, index) => message(index, '', index === 4, at));
  const places = messages.map((_, index) => placeOf(messages, index));
  expect(places.map(({ opens }) => opens)).toEqual([true, false, true, true, true]);
  expect(places.map(({ closes }) => closes)).toEqual([false, true, true, true, true]);
  expect(places.map(({ day }) => day !== '')).toEqual([true, false, false, true, false]);
});

it('leaves its buttons at a message that changes under the pointer', async () => {
  const row = () => document.querySelector('.chat-message');
  row()?.dispatchEvent(new PointerEvent('pointerover', { pointerType: 'mouse', bubbles: true }));
  fault = () => ({ ok: true, messages: [], reactions: [{ id: 1, r: { '🔥': 1 }, mine: [] }] });
  await nextFetch();
  expect(row()?.querySelector('.chat-reactions')?.textContent).toBe('🔥');
  expect(row()?.querySelector('.chat-actions [data-click^="react 1"]')).not.toBeNull();
});

it('keeps thousands of messages in order, from whichever side they come', () => {
  const container = document.createElement('div');
  const thread = createThread(container);
  const all = Array.from({ length: 1500 }, (_, index) => message(index + 1, ''));
  const show = (messages: readonly ChatMessage[]) => {
    thread.show(messages, new Map(), html``, new Set());
    const ids = [...container.querySelectorAll<HTMLElement>('.chat-message')].map(
      (row) => row.dataset['message'],
    );
    expect(ids).toEqual(messages.map(({ id }) => String(id)));
  };
  for (let first = 950; first >= 0; first -= 50) show(all.slice(first, 1000));
  for (let last = 1001; last < 1500; last += 60) show(all.filter(({ id }) => id <= last && id !== 700));
  show(all);
  show(all.slice(-50));
  expect(container.querySelector(':is(.chat-part, .chat-block):empty')).toBeNull();
});

it.each([
  ['👍👍', true],
  ['1️⃣', true],
  ['123', false],
  ['ja 👍', false],
  ['👍👍👍👍👍👍👍', false],
])('draws %s large: %s', (text, isLarge) => expect(isOnlyEmoji(text)).toBe(isLarge));

it('makes links of web addresses, and of nothing else', () => {
  const markup = String(linkify('(siehe https://a.example/?x=1&y="2".) javascript:alert(1) <b>'));
  expect(markup).toContain('href="https://a.example/?x=1&amp;y=&quot;2" ');
  expect(markup.match(/<a /g)).toHaveLength(1);
  expect(markup).toMatch(/javascript:alert\(1\) &lt;b&gt;$/);
});

it.each([
  ['mond  UND sterne', 'band', 1],
  ['Mond und Sterne', null, 0],
  ['Mond und Sterne', 'Niemand', -1],
])('finds the shared song "%s" by %s', (title, artist, index) => {
  const tracks = ['Andere - Mond und Sterne.mp3', 'Band - Mond und Sterne.ytstream~abc'];
  expect(findSong({ title, artist }, tracks)).toBe(index);
});

it('plays a shared song that the user has liked while streaming, whatever the library shows', async () => {
  const setQueue = vi.fn(async () => ({ ok: true }));
  provide(API, { setQueue });
  provide(page, { showToast() {}, renderQueuePanel() {}, async renderNowPlaying() {} });
  state.libraryTracks = ['Andere - Gesucht.mp3'];
  state.favoritesCache = ['Band - Mond.ytstream~x', 'Band - Sterne.ytstream~y'];
  await playSharedSong({ title: 'Mond', artist: 'Band' });
  expect(setQueue).toHaveBeenCalledWith(['Band - Sterne.ytstream~y', 'Band - Mond.ytstream~x'], 1);
});
