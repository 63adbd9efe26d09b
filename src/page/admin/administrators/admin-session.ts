/**
 * How administrators ask the server. Besides the sign-in their routes need a session, which a code opens for some hours.
 * It belongs to this window, and ends with the user.
 */
import { type Reply, type RequestOptions, serverModule } from '../../core/request';
import { authToken, onSignInChange, perUser } from '../../core/session';

const SESSION_KEY = 'kavoron_admin_session';

/** Who asks, and whether their session is open. */
export interface AdminStatus {
  is_admin: boolean;
  unlocked: boolean;
  /** The session's end in Unix seconds. */
  expires: number;
  /** How codes come: "totp", "whatsapp", or by mail. */
  method: string;
  email: string;
}

const known = perUser(() => ({ status: null as AdminStatus | null }));
export const adminStatus = () => known().status;
export const isUnlocked = () => Boolean(known().status?.is_admin && known().status?.unlocked);

/** The page's storage may be out of reach; the session then ends with the page. */
let session = '';
try {
  session = sessionStorage.getItem(SESSION_KEY) ?? '';
} catch {}

export function keepSession(token: string): void {
  session = token;
  try {
    if (token) sessionStorage.setItem(SESSION_KEY, token);
    else sessionStorage.removeItem(SESSION_KEY);
  } catch {}
}

let owner: number | undefined;
onSignInChange((user) => {
  // At the start it is still whose session it is.
  if (owner !== undefined || !user) keepSession('');
  owner = user?.id;
  tell();
});

const listeners: (() => void)[] = [];

/** Calls back when the user has become an administrator or none, and when the area has been locked or unlocked. */
export function onAdminChange(listener: () => void): void {
  listeners.push(listener);
}

function tell(): void {
  for (const listener of listeners) listener();
}

const send = serverModule('kavoron_admin_plus');

/** Never fails: `error` says what went wrong. An answer that the session has ended locks the area. */
export async function api<Fields>(path: string, options: RequestOptions = {}): Promise<Reply<Fields>> {
  const mine = known();
  const token = session;
  const reply = await send<Fields>(path, {
    ...options,
    // With the token given, a closed session isn't taken for a refused sign-in.
    token: authToken(),
    headers: token ? { 'X-Admin-Session': token } : {},
  });
  const asksForSession = /^\/api\/adminx\/(?:me|code|verify)\b/.test(path);
  if (reply.httpStatus === 401 && !asksForSession && token === session && mine.status) {
    keepSession('');
    mine.status = { ...mine.status, unlocked: false };
    tell();
  }
  return reply;
}

/** Finds out who asks. No answer changes anything, nor does one about a session that was opened or ended meanwhile. */
export async function checkAdmin(): Promise<void> {
  const mine = known();
  const token = session;
  const reply = authToken() ? await api<AdminStatus>('/api/adminx/me') : { ok: false };
  if (mine !== known() || token !== session || ('unanswered' in reply && reply.unanswered)) return;
  mine.status = reply.ok ? (reply as AdminStatus) : null;
  if (mine.status?.is_admin && !mine.status.unlocked) keepSession('');
  tell();
}

/** Locks the area here at once; the server may hear of it later. */
export async function lockArea(): Promise<void> {
  const mine = known();
  const ending = api('/api/adminx/lock', { method: 'POST' });
  keepSession('');
  if (mine.status) mine.status = { ...mine.status, unlocked: false };
  tell();
  await ending;
}
