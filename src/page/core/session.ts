/** Who is signed in, and what everybody does when that changes. */
import { provide, state } from './page';
import { readText, writeText } from './storage';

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

/** The sign-in token, read afresh each time, since another window may have signed in; empty when signed out. */
export function authToken(): string {
  return readText(TOKEN_KEY) ?? '';
}

export function storeToken(token: string | null): void {
  writeText(TOKEN_KEY, token);
}

type UserListener = (user: AuthUser) => void;
const listeners = new Set<UserListener>();
/** Remembered on the device, since the next user may also come after a restart. */
const LAST_USER_KEY = 'kavoron_last_user';
let lastUserId = readText(LAST_USER_KEY);

/**
 * Calls back when another user signs in than the last one: drop whatever you hold of the former user, and every
 * answer that was asked for them.
 */
export function onUserChange(listener: UserListener): void {
  listeners.add(listener);
}

export function setAuthUser(user: AuthUser | null): void {
  state.currentAuthUser = user;
  const id = user && String(user.id);
  if (!id || id === lastUserId) return;
  const former = lastUserId;
  lastUserId = id;
  writeText(LAST_USER_KEY, id);
  if (former === null) return;
  for (const listener of listeners) listener(user);
}
