/** Connects the account with other services, whose pages ask its owner. */

import type { Account } from '../../accounts';
import { connections, type Service, signInAddress } from '../../outside/sign-in';
import { type Answer, routes } from '../../routing';

function disconnect(account: Account, service: Service): Answer {
  connections(account).delete(service);
  return {};
}

export const connectionRoutes = routes({
  'GET /api/spotify/status': ({ account }) => ({
    configured: true,
    connected: connections(account).has('spotify'),
    name: account.name,
  }),
  'POST /api/spotify/connect': (call) => ({ url: signInAddress(call, 'spotify') }),
  'POST /api/spotify/disconnect': ({ account }) => disconnect(account, 'spotify'),

  'POST /api/stream/kick/connect': (call) => ({ url: signInAddress(call, 'kick') }),
  'POST /api/stream/kick/disconnect': ({ account }) => disconnect(account, 'kick'),
  'POST /api/stream/twitch/connect': (call) => ({
    url: signInAddress(call, call.body.flag('bot') ? 'twitchBot' : 'twitch'),
  }),
  'POST /api/stream/twitch/disconnect': ({ account, body }) =>
    disconnect(account, body.flag('bot') ? 'twitchBot' : 'twitch'),
});
