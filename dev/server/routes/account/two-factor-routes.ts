/** The code step of the sign-in, and its settings. */

import { randomBytes } from 'node:crypto';
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { openRoutes, Refusal, routes } from '../../routing';
import {
  answerChallenge,
  factorOf,
  isRight,
  type Method,
  sendAgain,
  sendCode,
  trustDevice,
  trustedDevices,
  useAuthenticatorCode,
} from '../../second-factor';

const WRONG = 'Der Code stimmt nicht oder ist abgelaufen.';

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567';

/** A key as authenticator apps read it. */
function base32(bytes: Buffer): string {
  const bits = [...bytes].map((byte) => byte.toString(2).padStart(8, '0')).join('');
  return (bits.match(/.{5}/g) ?? []).map((five) => LETTERS[Number.parseInt(five, 2)]).join('');
}

function switchTo(account: Account, session: string, method: Method) {
  const factor = factorOf(account);
  assign(factor, { method, sent: null, newSecret: null });
  return { method, device_token: trustDevice(account, session) };
}

const signInSteps = openRoutes({
  'POST /api/auth/2fa/verify': ({ world, body }) =>
    answerChallenge(world, body.text('challenge'), body.text('code'), body.flag('remember')),

  'POST /api/auth/2fa/resend': ({ world, body }) =>
    sendAgain(world, body.text('challenge'), body.text('via') === 'email'),
});

const settings = routes({
  'GET /api/auth/2fa/status': ({ world, account, token }) => {
    const { method, phone, deviceOf } = factorOf(account);
    const devices = trustedDevices(account);
    return {
      enabled: method !== null,
      method: method ?? 'email',
      methods: ['totp', 'whatsapp', 'email'],
      email: account.email,
      phone,
      trusted_devices: devices.length,
      this_device_trusted: devices.includes(deviceOf.get(token) ?? ''),
      sessions: world.sessionsOf(account).length,
    };
  },

  'POST /api/auth/2fa/totp/begin': ({ account }) => {
    const key = randomBytes(20);
    factorOf(account).newSecret = key;
    const secret = base32(key);
    return {
      secret,
      pretty: secret.replace(/.{4}(?=.)/g, '$& '),
      uri: `otpauth://totp/Kavoron:${encodeURIComponent(account.email)}?secret=${secret}&issuer=Kavoron`,
    };
  },

  'POST /api/auth/2fa/totp/enable': ({ account, token, body }) => {
    const factor = factorOf(account);
    const { newSecret } = factor;
    if (!newSecret || !useAuthenticatorCode(factor, newSecret, body.text('code'))) throw new Refusal(WRONG);
    factor.secret = newSecret;
    return switchTo(account, token, 'totp');
  },

  'POST /api/auth/2fa/whatsapp/begin': ({ world, account, body }) => {
    const phone = body.text('phone').trim();
    if (!/^\+?[\d\s/-]{7,20}$/.test(phone)) throw new Refusal('Diese Nummer ist ungültig');
    assign(factorOf(account), { newPhone: phone, sent: sendCode(world, phone) });
    return { sent_to: phone };
  },

  'POST /api/auth/2fa/whatsapp/enable': ({ account, token, body }) => {
    const factor = factorOf(account);
    if (!factor.newPhone || !isRight(factor.sent, body.text('code'))) throw new Refusal(WRONG);
    factor.phone = factor.newPhone;
    return switchTo(account, token, 'whatsapp');
  },

  'POST /api/auth/2fa/setup': ({ world, account }) => {
    factorOf(account).sent = sendCode(world, account.email);
    return { sent_to: account.email, mail_ok: true };
  },

  'POST /api/auth/2fa/confirm': ({ account, token, body }) => {
    const factor = factorOf(account);
    const enable = body.flag('enable');
    const code = body.text('code');
    const byApp = !enable && factor.method === 'totp' && useAuthenticatorCode(factor, factor.secret, code);
    if (!byApp && !isRight(factor.sent, code)) throw new Refusal(WRONG);
    if (enable) return switchTo(account, token, 'email');
    assign(factor, { method: null, sent: null });
    factor.devices.clear();
    return {};
  },

  'POST /api/auth/2fa/forget-devices': ({ account }) => {
    factorOf(account).devices.clear();
    return {};
  },

  'POST /api/auth/logout-others': ({ world, account, token }) => {
    const others = world.sessionsOf(account).filter((session) => session !== token);
    for (const session of others) world.signOut(session);
    return { removed: others.length };
  },
});

export const twoFactorRoutes = [...signInSteps, ...settings];
