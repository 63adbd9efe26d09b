/** Live broadcasts: the stream that viewers get, and what surrounds it. */

import { broadcastBy } from '../../live/broadcasts';
import { filmContent } from '../../live/film';
import { programBroadcast } from '../../live/ingest';
import { openRoutes, Refusal } from '../../routing';
import { directoryRoutes } from './directory-routes';
import { liveChatRoutes } from './live-chat-routes';
import { recordingRoutes } from './recording-routes';
import { watchRoutes } from './watch-routes';

/**
 * The four lists and the file route below become one list, which the index of all routes spreads
 * into its own. None of them may repeat an address there.
 */
export const onAirRoutes = [
  ...directoryRoutes,
  ...liveChatRoutes,
  ...recordingRoutes,
  ...watchRoutes,

  // Players ask without a sign-in.
  ...openRoutes({
    'GET /api/onair/hls/:dj/:file': ({ world, params }) => {
      const account = world.account(params.dj);
      // A broadcast sent by a program serves its own files and goes first.
      const sent = account && programBroadcast(account);
      if (sent) return sent.file(params.file);
      // A DJ without an account is still looked up by the number in the path.
      const stream = broadcastBy(world, account?.id ?? Number(params.dj));
      if (!stream) throw new Refusal('Diese Sendung ist vorbei', 404);
      // The start of the broadcast is handed over with the file name, so the film is placed in
      // time by it.
      return filmContent(stream.startedAt, params.file);
    },
  }),
];
