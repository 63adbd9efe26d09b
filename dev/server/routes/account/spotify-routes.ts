/** Connects the account with the service that its music is taken over from, whose page asks its owner. */

import { connections, signInAddress } from '../../outside/sign-in';
import { routes } from '../../routing';

export const spotifyRoutes = routes({
  'GET /api/spotify/status': ({ account }) => ({
    configured: true,
    connected: connections(account).has('spotify'),
    name: account.name,
  }),
  'POST /api/spotify/connect': (call) => ({ url: signInAddress(call, 'spotify') }),
  'POST /api/spotify/disconnect': ({ account }) => {
    connections(account).delete('spotify');
    return {};
  },
});
