/** What the program asks of a broadcast that OBS sends. Its songs and its end are told as those of any broadcast. */
import { newKey, obsStatus } from '../../live/obs';
import { Refusal, routes } from '../../routing';

export const obsRoutes = routes({
  'GET /api/onair/obs': ({ account }) => obsStatus(account),

  'POST /api/onair/obs': ({ account, body }) => {
    if (!body.flag('renew')) throw new Refusal('Unbekannte Anfrage');
    newKey(account);
    return obsStatus(account);
  },
});
