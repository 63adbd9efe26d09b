/** Live broadcasts: what OBS sends for an account, the stream that viewers get, and what surrounds it. */

import { broadcastBy } from '../../live/broadcasts';
import { filmContent, finishedSegments } from '../../live/film';
import { studioBroadcast } from '../../live/ingest';
import { obs } from '../../live/obs';
import { openRoutes, Refusal, routes } from '../../routing';
import { directoryRoutes } from './directory-routes';
import { liveChatRoutes } from './live-chat-routes';

export const onAirRoutes = [
  ...directoryRoutes,
  ...liveChatRoutes,

  ...routes({
    'GET /api/onair/obs': ({ account }) => {
      const { key, stream } = obs(account);
      const { startedAt = 0, ...settings } = stream ?? {};
      return {
        server: 'rtmp://127.0.0.1/live',
        key,
        ready: true,
        busy: false,
        server_now: Date.now() / 1000,
        live: stream
          ? { started: startedAt / 1000, viewers: 0, ready: finishedSegments(startedAt) > 1, ...settings }
          : null,
      };
    },
  }),

  // Players ask without a sign-in.
  ...openRoutes({
    'GET /api/onair/hls/:dj/:file': ({ world, params }) => {
      const account = world.account(params.dj);
      const sent = account && studioBroadcast(account);
      if (sent) return sent.file(params.file);
      const stream = broadcastBy(world, account?.id ?? Number(params.dj));
      if (!stream) throw new Refusal('Diese Sendung ist vorbei', 404);
      return filmContent(stream.startedAt, params.file);
    },
  }),
];
