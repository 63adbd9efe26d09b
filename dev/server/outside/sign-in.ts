/** The sign-in pages of other services: where the server's connect routes send people, who agree there or don't. */

import { randomUUID } from 'node:crypto';
import { html, type Markup } from '../../../src/page/ui/markup/markup';
import type { Account } from '../accounts';
import { type Content, redirect, textContent } from '../content';
import { type Call, openRoutes, Refusal } from '../routing';
import { keep, type World } from '../world';

const services = {
  spotify: 'Spotify',
  kick: 'Kick',
  twitch: 'Twitch',
  /** The account with which the server itself writes into chats. */
  twitchBot: 'Twitch',
  amazon: 'Amazon',
} as const;

export type Service = keyof typeof services;

/** The program signs in to Amazon nowhere but at its own name, which therefore leads here. */
export const AMAZON_HOST = 'www.amazon.de';
const AMAZON_CODE = 'openid.oa2.authorization_code';

/** What an account is connected with. */
export const connections = keep((_: Account) => new Set<Service>());

interface Request {
  account: Account;
  service: Service;
  /** By which Amazon's landing page says that the owner agreed. */
  code?: string;
}
/** What people were sent here for, by a secret that their address holds. */
const requests = keep((_: World) => new Map<string, Request>());

function begin({ world, account }: Call, service: Service): string {
  const secret = randomUUID();
  requests(world).set(secret, { account, service });
  return secret;
}

/** Begins a sign-in, and gives the address of its page. */
export const signInAddress = (call: Call, service: Service): string =>
  `${call.origin}/outside/sign-in?state=${begin(call, service)}`;

/** The same under Amazon's name, with the one-time text by which `finishAmazon` knows it again. */
export function amazonSignIn(call: Call): { address: string; nonce: string } {
  const nonce = begin(call, 'amazon');
  return { address: `https://${AMAZON_HOST}/ap/signin?state=${nonce}`, nonce };
}

/** Connects the account whose owner has agreed; the address is the one to which Amazon sent the browser then. */
export function finishAmazon({ world, account }: Call, nonce: string, address: string): void {
  const code = URL.canParse(address) ? new URL(address).searchParams.get(AMAZON_CODE) : null;
  const request = requests(world).get(nonce);
  if (request?.account !== account || !request.code || request.code !== code) {
    throw new Refusal('Amazon hat die Anmeldung nicht bestätigt');
  }
  requests(world).delete(nonce);
  connections(account).add('amazon');
}

const page = (title: string, body: Markup): Content =>
  textContent(
    html`<!doctype html><html lang="de"><meta charset="utf-8"><title>${title}</title>
<style>body { max-width: 22rem; margin: 20vh auto; font: 16px/1.5 system-ui; color-scheme: light dark; }</style>
<h1>${title}</h1>${body}</html>`.text,
    'text/html',
  );

function requestOf(world: World, secret: string): Request {
  const request = requests(world).get(secret);
  if (!request) throw new Refusal('Diese Anmeldung gilt nicht mehr', 404);
  return request;
}

function question({ world, query }: Pick<Call, 'world' | 'query'>): Content {
  const secret = query.get('state') ?? '';
  const { account, service } = requestOf(world, secret);
  return page(
    services[service],
    html`<p>Kavoron möchte auf das Konto von ${account.name} zugreifen.</p>
<form method="post"><input type="hidden" name="state" value="${secret}">
<button name="agree" value="true">Zustimmen</button> <button>Ablehnen</button></form>`,
  );
}

/** Tells the page that opened the window, too: it waits for this field from any sign-in. */
const goodbye = (message: string): Content =>
  page(
    message,
    html`<p>Du kannst dieses Fenster schließen.</p><script>opener?.postMessage({ kavoronSpotify: true }, '*')</script>`,
  );

export const outsideRoutes = openRoutes({
  'GET /outside/sign-in': question,

  'POST /outside/sign-in': ({ world, body }) => {
    const { account, service } = requestOf(world, body.text('state'));
    requests(world).delete(body.text('state'));
    if (!body.flag('agree')) return goodbye('Abgelehnt');
    connections(account).add(service);
    return goodbye('Verbunden');
  },

  'GET /ap/signin': question,

  // Here the program finishes the sign-in: it takes the code out of the address to which it is sent.
  'POST /ap/signin': ({ world, body }) => {
    const request = requestOf(world, body.text('state'));
    if (!body.flag('agree')) return goodbye('Abgelehnt');
    request.code = randomUUID();
    return redirect(`/ap/maplanding?${AMAZON_CODE}=${request.code}`);
  },
});
