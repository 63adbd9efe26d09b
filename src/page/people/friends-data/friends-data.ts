/** The friends as the server last told them, and what the user asks of it about them. */
import { page, state } from '../../core/page';
import { type Reply, serverModule } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { createReading } from '../../core/turns';
import type { FriendEntry, FriendsResponse, MeSummary } from '../../facades/people';
import { listOf, withList } from '../../server/replies';

/** A question that is never answered must not end the poll, nor keep a button from being pressed again. */
const timeLimit = 15_000;
const request = serverModule('kavoron_friends');

const held = perUser(() => ({
  data: null as FriendsResponse | null,
  /** Why there is no newer answer; empty while there is one. */
  problem: '',
  /** For each question that is under way: whose messages were read since it was asked. */
  readMeanwhile: new Set<Set<number>>(),
  /** What the user has changed, until it shows. */
  changes: new Set<string>(),
}));

export const friendsData = () => held().data;
export const friendsProblem = () => held().problem;
export const friendWith = (id: number): FriendEntry | undefined =>
  held().data?.friends.find((friend) => friend.id === id);

export const hasChat = (): boolean => held().data?.chat === true;

const listeners: (() => void)[] = [];

/** Calls back when there may be something new to show. */
export function onFriendsChange(listener: () => void): void {
  listeners.push(listener);
}

export function tellFriendsChange(): void {
  for (const listener of listeners) listener();
}

function withoutUnread(data: FriendsResponse, id: number): FriendsResponse {
  const unread = data.friends.find((friend) => friend.id === id)?.unread ?? 0;
  if (unread === 0) return data;
  return {
    ...data,
    friends: data.friends.map((friend) => (friend.id === id ? { ...friend, unread: 0 } : friend)),
    chat_unread: Math.max(0, data.chat_unread - unread),
  };
}

export function markRead(id: number): void {
  const mine = held();
  for (const friends of mine.readMeanwhile) friends.add(id);
  if (!mine.data) return;
  const data = withoutUnread(mine.data, id);
  if (data === mine.data) return;
  mine.data = data;
  tellFriendsChange();
}

/** What somebody must have in a list. */
const PERSON = { id: 'number', name: 'string' } as const;

/** What an older server leaves out is empty. */
function whole(reply: Reply<FriendsResponse> & Pick<FriendsResponse, 'friends'>): FriendsResponse {
  const { name = '', email = '', avatar = null } = state.currentAuthUser ?? {};
  const stats: MeSummary['stats'] = { tracks: 0, playlists: 0, friends: reply.friends.length, plays: 0 };
  return {
    friends: reply.friends.map((friend) => ({ ...friend, devices: listOf(friend.devices, 'string') })),
    incoming: listOf(reply.incoming, PERSON),
    outgoing: listOf(reply.outgoing, PERSON),
    invites: listOf(reply.invites, PERSON),
    me: {
      name,
      email,
      avatar,
      created_at: '',
      privacy: 'all',
      twofa: false,
      stats,
      flair: null,
      ...reply.me,
    },
    code: reply.code ?? '',
    chat: reply.chat === true,
    chat_unread: reply.chat_unread ?? 0,
  };
}

async function ask() {
  const { readMeanwhile } = held();
  const friends = new Set<number>();
  readMeanwhile.add(friends);
  const reply = await withList(request<FriendsResponse>('/api/friends', { timeLimit }), 'friends', PERSON);
  readMeanwhile.delete(friends);
  return { ...reply, data: [...friends].reduce(withoutUnread, whole(reply)) };
}

const read = createReading(ask, ({ data }) => {
  held().data = data;
});

/** Asks for the friends, unless the browser hides the page: of the program's own window it never says so. */
export async function loadFriends(): Promise<void> {
  if (!state.currentAuthUser || document.hidden) return;
  const mine = held();
  const { ok, error, httpStatus } = await read();
  if (mine !== held()) return;
  mine.problem = ok ? '' : error || t('Fehler');
  tellFriendsChange();
  if (httpStatus === 0) return;
  window.dispatchEvent(new CustomEvent('kavoron-friends', { detail: mine.data ?? {} }));
}

const nameOfChange = (path: string, json: object) => `${path} ${JSON.stringify(json)}`;

export const isChanging = (path: string, json: object): boolean =>
  held().changes.has(nameOfChange(path, json));

/**
 * Changes something about the friends, who then show as the server has them. Undefined while the same change is still
 * under way, and when another user has come meanwhile.
 */
export async function changeFriends<Fields>(path: string, json: object): Promise<Reply<Fields> | undefined> {
  const mine = held();
  const change = nameOfChange(path, json);
  if (mine.changes.has(change)) return undefined;
  mine.changes.add(change);
  tellFriendsChange();
  const reply = await request<Fields>(path, { json, timeLimit });
  if (mine !== held()) return undefined;
  void loadFriends().then(() => {
    mine.changes.delete(change);
    tellFriendsChange();
  });
  return reply;
}

/** Tells how a change went; without a text a success shows by itself. */
export function report({ ok, error }: Reply, done = ''): void {
  if (!ok) page.showToast(error || t('Fehler'));
  else if (done) page.showToast(done);
}
