/** The second factor of an account: its codes, by app, mail or WhatsApp, and the devices that need none. */

import { createHmac, randomBytes, randomInt, randomUUID } from 'node:crypto';
import type { Account } from './accounts';
import { Refusal } from './routing';
import { keep, type World } from './world';

export type Method = 'totp' | 'whatsapp' | 'email';

const STEP = 30_000;
const CODE_VALID = 10 * 60_000;
const DEVICE_TRUSTED = 30 * 24 * 3_600_000;
const MOST_TRIES = 5;

interface SentCode {
  code: string;
  until: number;
}

interface Factor {
  /** How codes come; null while the password is enough. */
  method: Method | null;
  /** The key that the authenticator app holds, and the one that it is to hold next. */
  secret: Buffer;
  newSecret: Buffer | null;
  /** The time of the last app's code that was used: each one counts once. */
  usedStep: number;
  phone: string;
  newPhone: string;
  /** What was last sent to change these settings. */
  sent: SentCode | null;
  /** Until when devices are trusted, by their tokens. */
  devices: Map<string, number>;
  /** The trusted device behind a session. */
  deviceOf: Map<string, string>;
}

export const factorOf = keep(
  ({ secondFactor }: Account): Factor => ({
    method: secondFactor ?? null,
    secret: randomBytes(20),
    newSecret: null,
    usedStep: 0,
    phone: '',
    newPhone: '',
    sent: null,
    devices: new Map(),
    deviceOf: new Map(),
  }),
);

/** What an authenticator app shows at a moment: RFC 6238, with six digits. */
export function authenticatorCode(secret: Buffer, time = Date.now()): string {
  const step = Buffer.alloc(8);
  step.writeBigUInt64BE(BigInt(Math.floor(time / STEP)));
  const hash = createHmac('sha1', secret).update(step).digest();
  const offset = (hash.at(-1) ?? 0) & 15;
  return String((hash.readUInt32BE(offset) & 0x7fffffff) % 1_000_000).padStart(6, '0');
}

/** A clock may be half a minute off. */
export function useAuthenticatorCode(factor: Factor, secret: Buffer, code: string): boolean {
  const now = Date.now();
  const time = [now - STEP, now, now + STEP].find((moment) => authenticatorCode(secret, moment) === code);
  const step = Math.floor((time ?? 0) / STEP);
  if (step <= factor.usedStep) return false;
  factor.usedStep = step;
  return true;
}

export function sendCode(world: World, to: string): SentCode {
  const code = String(randomInt(1_000_000)).padStart(6, '0');
  world.mails.push({ to, subject: `Dein Code: ${code}`, path: '/practice' });
  return { code, until: Date.now() + CODE_VALID };
}

export const isRight = (sent: SentCode | null, code: string) =>
  sent !== null && sent.code === code && Date.now() < sent.until;

export function trustDevice(account: Account, session: string): string {
  const device = randomUUID();
  const { devices, deviceOf } = factorOf(account);
  devices.set(device, Date.now() + DEVICE_TRUSTED);
  deviceOf.set(session, device);
  return device;
}

export function trustedDevices(account: Account): string[] {
  return [...factorOf(account).devices].filter(([, until]) => Date.now() < until).map(([device]) => device);
}

/** A sign-in whose password was right, and which waits for the code. */
interface Challenge {
  account: Account;
  method: Method;
  sent: SentCode | null;
  until: number;
  tries: number;
}
const challenges = keep((_: World) => new Map<string, Challenge>());

function send(world: World, challenge: Challenge) {
  const { account, method } = challenge;
  const target = method === 'whatsapp' ? factorOf(account).phone : account.email;
  challenge.sent = method === 'totp' ? null : sendCode(world, target);
  return { method, sent_to: method === 'totp' ? '' : target, mail_ok: true };
}

/** Signs in who has no second factor or comes from a trusted device, and asks everybody else for a code. */
export function signInOrAsk(world: World, account: Account, device: string) {
  const { method, deviceOf } = factorOf(account);
  const isTrusted = trustedDevices(account).includes(device);
  if (!method || isTrusted) {
    const token = world.signIn(account);
    if (isTrusted) deviceOf.set(token, device);
    return { token, user: account.user };
  }
  const id = randomUUID();
  const challenge: Challenge = { account, method, sent: null, until: Date.now() + CODE_VALID, tries: 0 };
  challenges(world).set(id, challenge);
  return { ok: false, needs_2fa: true, challenge: id, ...send(world, challenge) };
}

const EXPIRED = { ok: false, expired: true, error: 'Die Anmeldung ist abgelaufen – bitte neu anmelden.' };

export function answerChallenge(world: World, id: string, code: string, remember: boolean) {
  const challenge = challenges(world).get(id);
  if (!challenge || Date.now() > challenge.until || ++challenge.tries > MOST_TRIES) return EXPIRED;
  const { account, method, sent } = challenge;
  const factor = factorOf(account);
  const right = method === 'totp' ? useAuthenticatorCode(factor, factor.secret, code) : isRight(sent, code);
  if (!right) throw new Refusal('Der Code stimmt nicht oder ist abgelaufen.');
  challenges(world).delete(id);
  const token = world.signIn(account);
  return { token, user: account.user, ...(remember && { device_token: trustDevice(account, token) }) };
}

export function sendAgain(world: World, id: string, byMail: boolean) {
  const challenge = challenges(world).get(id);
  if (!challenge || Date.now() > challenge.until) return EXPIRED;
  if (byMail) challenge.method = 'email';
  return send(world, challenge);
}
