/** Live broadcasts: what OBS sends for an account, and the stream that viewers get of it. */

import { filmContent } from '../../live/film';
import { obs, obsStatus } from '../../live/obs';
import { openRoutes, Refusal, routes } from '../../routing';

export const onAirRoutes = [
  ...routes({
    'GET /api/onair/obs': ({ account }) => obsStatus(account),
  }),

  // Players ask without a sign-in.
  ...openRoutes({
    'GET /api/onair/hls/:dj/:file': ({ world, params }) => {
      const dj = world.account(params.dj);
      const stream = dj && obs(dj).stream;
      if (!stream) throw new Refusal('Diese Sendung ist vorbei', 404);
      return filmContent(stream.startedAt, params.file);
    },
  }),
];
