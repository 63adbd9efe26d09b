/** Who is signed in, and what everybody does when that changes. */
import { provide, state } from './page';
import { readJson, readText, writeJson, writeText } from './storage';

export interface AuthUser {
  id: number;
  name: string;
  email: string;
  avatar?: string | null;
}

declare module './page' {
  interface PageState {
    currentAuthUser: AuthUser | null;
  }
}
provide(state, { currentAuthUser: null });

const TOKEN_KEY = 'kavoron_auth_token';
const USER_KEY = 'kavoron_auth_user';

/** The sign-in token, read afresh each time, since another window may have signed in; empty when signed out. */
export function authToken(): string {
  return readText(TOKEN_KEY) ?? '';
}

export function storeToken(token: string | null): void {
  writeText(TOKEN_KEY, token);
  writeText(USER_KEY, null);
}

/** Whose the stored token is, as far as the device remembers: for a start without the server. */
export function rememberedUser(): AuthUser | undefined {
  const user = authToken() ? readJson(USER_KEY) : undefined;
  return user instanceof Object && 'id' in user && 'name' in user ? (user as AuthUser) : undefined;
}

const refusedListeners: ((token: string) => void)[] = [];

/** Calls back, perhaps many times, when the server answers as if the stored token were nobody's. */
export function onRefusedToken(listener: (token: string) => void): void {
  refusedListeners.push(listener);
}

export function tellRefusedToken(token: string): void {
  for (const listener of refusedListeners) listener(token);
}

/** Calls back when another window has signed somebody in or out. */
export function onTokenChange(listener: () => void): void {
  window.addEventListener('storage', ({ key }) => {
    if (key === TOKEN_KEY || key === null) listener();
  });
}

const drops: (() => void)[] = [];
const signInListeners: ((user: AuthUser | null) => void)[] = [];
const userListeners: ((formerId: string) => void)[] = [];

/**
 * Holds what belongs to the user who is signed in. It is dropped at every sign-in and sign-out, and made anew for who
 * comes next. Take it before a wait: what arrives late then goes to what is dropped already.
 *
 *     const friends = perUser(() => ({ list: [] as Friend[] }));
 *
 *     const mine = friends();
 *     const answer = await withList(ask<{ friends: Friend[] }>('/api/friends'), 'friends', { name: 'string' });
 *     if (answer.ok) mine.list = answer.friends;
 */
export function perUser<Value extends object>(create: () => Value): () => Value {
  let value: Value | undefined;
  drops.push(() => {
    value = undefined;
  });
  return () => (value ??= create());
}

/**
 * Calls back after every sign-in and sign-out, be it in another window: with the user who is signed in now, or null.
 * What `perUser` holds is new by then.
 */
export function onSignInChange(listener: (user: AuthUser | null) => void): void {
  signInListeners.push(listener);
}

/**
 * Calls back when another user signs in than the last one, who may have left before a restart. For what outlasts a
 * sign-out, since the same user mostly comes back to it: the queue, the library.
 */
export function onUserChange(listener: (formerId: string) => void): void {
  userListeners.push(listener);
}

/**
 * Remembered on the device, since the next user may also come after a restart: the last one of whom all listeners have
 * heard.
 */
const LAST_USER_KEY = 'kavoron_last_user';
let lastUserId = readText(LAST_USER_KEY);
/** Until all listeners are there, a restart has to tell once more that another user has come. */
let areAllThere = false;

/** Answers with the last user's id when another one has come. */
function takeOver({ id }: AuthUser): string | null {
  const former = lastUserId;
  lastUserId = String(id);
  if (lastUserId === former) return null;
  if (areAllThere || former === null) writeText(LAST_USER_KEY, lastUserId);
  return former;
}

export function setAuthUser(user: AuthUser | null): void {
  const isSame = user?.id === state.currentAuthUser?.id;
  state.currentAuthUser = user;
  if (user) writeJson(USER_KEY, user);
  if (isSame) return;
  for (const drop of drops) drop();
  const former = user && takeOver(user);
  if (former !== null) for (const listener of userListeners) listener(former);
  for (const listener of signInListeners) listener(user);
}

/** Starts what joins the page after the sign-in: its listeners hear of the user as if they had been there in time. */
export async function joinSession(start: () => Promise<void>): Promise<void> {
  const [users, signIns] = [userListeners.length, signInListeners.length];
  await start();
  areAllThere = true;
  const former = readText(LAST_USER_KEY);
  if (former !== null && former !== lastUserId) {
    writeText(LAST_USER_KEY, lastUserId);
    for (const listener of userListeners.slice(users)) listener(former);
  }
  const user = state.currentAuthUser;
  if (user) for (const listener of signInListeners.slice(signIns)) listener(user);
}
