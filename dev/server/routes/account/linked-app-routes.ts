/** Other apps that may control the music. */
import type { Account } from '../../accounts';
import { type Fields, Refusal, routes } from '../../routing';
import { keep, type World } from '../../world';

interface Link {
  id: number;
  app: string;
  name: string;
  created: number;
  last_used: number | null;
}

const now = () => Math.floor(Date.now() / 1000);

/** What apps that ask to be linked show their users. */
export const linkRequests = keep(
  (_: World) => new Map([['ABCDEFGH', { app: 'tarsiloo', name: 'Tarsiloo' }]]),
);

export const links = keep((account: Account): Link[] =>
  account.email.startsWith('lena@')
    ? [
        {
          id: 1,
          app: 'kavoron_smarthome',
          name: 'Raspberry Pi',
          created: 1_780_000_000,
          last_used: now() - 1500,
        },
      ]
    : [],
);

function requestOf(world: World, body: Fields) {
  const code = body.text('code').replace('-', '');
  const request = linkRequests(world).get(code);
  if (!request) throw new Refusal('Diesen Code gibt es nicht oder er ist abgelaufen', 404);
  return { code, ...request };
}

export const linkedAppRoutes = routes({
  'GET /api/link/list': ({ account }) => ({ links: links(account) }),

  'POST /api/link/peek': ({ world, body }) => requestOf(world, body),

  'POST /api/link/approve': ({ world, account, body }) => {
    const { code, app, name } = requestOf(world, body);
    linkRequests(world).delete(code);
    if (body.flag('deny')) return {};
    const mine = links(account);
    const id = Math.max(0, ...mine.map((link) => link.id)) + 1;
    mine.push({ id, app, name, created: now(), last_used: null });
    return {};
  },

  'POST /api/link/revoke': ({ account, body }) => {
    const mine = links(account);
    const at = mine.findIndex(({ id }) => id === body.number('id'));
    if (at < 0) throw new Refusal('Diese Verknüpfung gibt es nicht mehr', 404);
    mine.splice(at, 1);
    return {};
  },
});
