/** What the user's smart home is told of. Nothing is sent: each message counts as arrived at once. */
import { randomBytes } from 'node:crypto';
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { keep } from '../../world';

const EVENTS = ['wecker', 'wecker_aus', 'schlummern', 'schlaf_start', 'schlaf_ende', 'party_start', 'test'];

export const homes = keep((_: Account) => ({
  url: '',
  on: false,
  events: [] as string[],
  secret: '',
  /** What the smart home has been told. */
  told: [] as string[],
}));

function recordOf(account: Account) {
  const { url, on, events, secret, told } = homes(account);
  const event = told.at(-1);
  const last = event === undefined ? null : { event, status: `${event}: 200 OK` };
  return { url, on, events, all_events: EVENTS, last, secret_set: secret !== '' };
}

function renewSecret(account: Account): string {
  const secret = randomBytes(24).toString('base64url');
  homes(account).secret = secret;
  return secret;
}

export const smartHomeRoutes = routes({
  'GET /api/home': ({ account }) => recordOf(account),

  'POST /api/home': ({ account, body }) => {
    const url = body.text('url');
    if (url && !/^https?:\/\/[^/]/.test(url)) throw new Refusal('Die Adresse muss mit https:// beginnen');
    const home = homes(account);
    const events = body.texts('events').filter((name) => EVENTS.includes(name));
    assign(home, { url, on: body.flag('on'), events });
    const isFirst = url !== '' && home.secret === '';
    const secret = isFirst && renewSecret(account);
    return { ...recordOf(account), ...(secret && { secret }) };
  },

  'POST /api/home/test': ({ account }) => {
    const home = homes(account);
    if (!home.url) throw new Refusal('Speichere zuerst eine Adresse');
    home.told.push('test');
    return { status: '200 OK' };
  },

  'POST /api/home/secret': ({ account }) => {
    const secret = renewSecret(account);
    return { ...recordOf(account), secret };
  },

  'POST /api/home/event': ({ account, body }) => {
    const { url, on, events, told } = homes(account);
    const event = body.text('event');
    if (url && on && events.includes(event)) told.push(event);
    return {};
  },
});
