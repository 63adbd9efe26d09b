/** What only administrators with an open session may ask, and the log of what they did. */
import { randomUUID } from 'node:crypto';
import type { Account } from '../accounts';
import { type Answer, type Call, Refusal, type Route, routes } from '../routing';
import { factorOf, isRight, sendCode, useAuthenticatorCode } from '../second-factor';
import { keep, type World } from '../world';

const LASTS = 8 * 3_600_000;

interface Session {
  /** The sign-in with which it was opened. */
  signIn: string;
  until: number;
}
const sessions = keep((_: World) => new Map<string, Session>());
const sent = keep((_: Account) => ({ code: null as ReturnType<typeof sendCode> | null }));

export function sessionOf({ world, token, headers }: Call): Session | undefined {
  const session = sessions(world).get(String(headers['x-admin-session']));
  return session?.signIn === token && Date.now() < session.until ? session : undefined;
}

export function sendAdminCode(
  world: World,
  account: Account,
  viaMail: boolean,
): Readonly<Record<string, unknown>> {
  const method = factorOf(account).method ?? 'email';
  if (method === 'totp' && !viaMail) return { method };
  const mine = sent(account);
  if (mine.code && Date.now() < mine.code.until) {
    return { ok: false, already_sent: true, error: 'Wir haben dir schon einen Code geschickt.' };
  }
  mine.code = sendCode(world, account.email);
  return { method: viaMail ? 'email' : method, mail_ok: true, sent_to: account.email };
}

export function openSession({ world, account, token, body }: Call): string {
  const factor = factorOf(account);
  const code = body.text('code');
  const mine = sent(account);
  const isKnown = isRight(mine.code, code) || useAuthenticatorCode(factor, factor.secret, code);
  if (!isKnown) throw new Refusal('Falscher Code', 403);
  mine.code = null;
  const session = randomUUID();
  sessions(world).set(session, { signIn: token, until: Date.now() + LASTS });
  return session;
}

export const closeSession = ({ world, headers }: Call): void => {
  sessions(world).delete(String(headers['x-admin-session']));
};

interface LogEntry {
  ts: number;
  action: string;
  target: string;
  email: string;
  ip: string;
}
export const logOf = keep((_: World): LogEntry[] => [
  {
    ts: Date.now() / 1000 - 86_400,
    action: 'Saison-Design gesetzt',
    target: 'auto',
    email: 'admin@example.org',
    ip: '203.0.113.7',
  },
]);

export function note({ world, account }: Pick<Call, 'world' | 'account'>, action: string, target = ''): void {
  const entry = { ts: Date.now() / 1000, action, target, email: account.email, ip: '127.0.0.1' };
  logOf(world).unshift(entry);
}

/** As `routes`, for administrators alone. */
export function routesForAdmins(table: Readonly<Record<string, (call: Call) => Answer>>): Route[] {
  return routes<string>(
    Object.fromEntries(
      Object.entries(table).map(([name, handle]) => [
        name,
        (call: Call) => {
          if (!call.account.isAdmin) throw new Refusal('Nur für Admins', 403);
          if (!sessionOf(call)) throw new Refusal('Der Admin-Bereich ist gesperrt', 401);
          return handle(call);
        },
      ]),
    ),
  );
}
