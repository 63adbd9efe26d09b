/** Signing in and out, registering, and a new password. Mails end up on the practice page. */

import { randomUUID } from 'node:crypto';
import type { Account } from '../../accounts';
import { textContent } from '../../content';
import { openRoutes, Refusal } from '../../routing';
import { signInOrAsk } from '../../second-factor';
import { keep, type World } from '../../world';

const SHORTEST_PASSWORD = 6;

/** What the links in mails may still do, by their code. */
const links = keep((_: World) => new Map<string, { account: Account; use: 'confirm' | 'reset' }>());

/** Accounts whose address isn't confirmed yet. */
const unconfirmed = keep((_: World) => new Set<Account>());

function sendLink(world: World, account: Account, use: 'confirm' | 'reset', subject: string): void {
  const code = randomUUID();
  links(world).set(code, { account, use });
  world.mails.push({ to: account.email, subject, path: `/api/auth/${use}?code=${code}` });
}

function useLink(world: World, code: string, use: 'confirm' | 'reset'): Account {
  const link = links(world).get(code);
  if (link?.use !== use) throw new Refusal('Dieser Link gilt nicht mehr', 404);
  links(world).delete(code);
  return link.account;
}

function checkPassword(password: string): void {
  if (password.length < SHORTEST_PASSWORD) {
    throw new Refusal(`Das Passwort braucht mindestens ${SHORTEST_PASSWORD} Zeichen`);
  }
}

const resetForm = (code: string): string => `<!doctype html><html lang="de"><meta charset="utf-8">
<title>Neues Passwort</title>
<form method="post" action="/api/auth/reset"><input type="hidden" name="code" value="${encodeURIComponent(code)}">
<label>Neues Passwort <input type="password" name="password" minlength="${SHORTEST_PASSWORD}" required></label>
<button>Speichern</button></form></html>`;

export const signInRoutes = openRoutes({
  'POST /api/auth/register': ({ world, body }) => {
    const [name, email, password] = [
      body.text('name').trim(),
      body.text('email').trim(),
      body.text('password'),
    ];
    if (name === '') throw new Refusal('Bitte einen Namen eingeben');
    if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) throw new Refusal('Diese E-Mail-Adresse ist ungültig');
    checkPassword(password);
    if (world.account(email)) throw new Refusal('Diese E-Mail ist schon registriert', 409);
    const account = world.addAccount(name, email, password);
    unconfirmed(world).add(account);
    sendLink(world, account, 'confirm', 'Bitte bestätige deine E-Mail');
    return {};
  },

  'GET /api/auth/confirm': ({ world, query }) => {
    unconfirmed(world).delete(useLink(world, query.get('code') ?? '', 'confirm'));
    return textContent('Danke! Du kannst dich jetzt anmelden.', 'text/plain');
  },

  'POST /api/auth/login': ({ world, body }) => {
    const email = body.text('email').trim().toLowerCase();
    const account = world.accounts.find((known) => known.email === email);
    if (!account || account.password !== body.text('password')) {
      throw new Refusal('E-Mail oder Passwort ist falsch', 401);
    }
    if (unconfirmed(world).has(account)) throw new Refusal('Bitte bestätige zuerst deine E-Mail', 403);
    return signInOrAsk(world, account, body.text('device_token'));
  },

  'POST /api/auth/logout': ({ world, token }) => {
    world.signOut(token);
    return {};
  },

  'GET /api/auth/me': ({ account }) => {
    if (!account) throw new Refusal('Nicht angemeldet', 401);
    return { user: account.user };
  },

  // The answer is the same for an unknown address, so that nobody can find out who has an account.
  'POST /api/auth/forgot-password': ({ world, body }) => {
    const email = body.text('email').trim().toLowerCase();
    const account = world.accounts.find((known) => known.email === email);
    if (account) sendLink(world, account, 'reset', 'Dein neues Passwort');
    return {};
  },

  'GET /api/auth/reset': ({ query }) => textContent(resetForm(query.get('code') ?? ''), 'text/html'),

  'POST /api/auth/reset': ({ world, body }) => {
    checkPassword(body.text('password'));
    useLink(world, body.text('code'), 'reset').password = body.text('password');
    return textContent('Dein neues Passwort gilt ab jetzt.', 'text/plain');
  },
});
