/** What the program does about a broadcast that OBS sends: a new stream key, the song, the end. */
import { newKey, obs, obsStatus, stopObs } from '../../live/obs';
import { Refusal, routes } from '../../routing';

export const obsRoutes = routes({
  'POST /api/onair/obs': ({ account, body }) => {
    if (!body.flag('renew')) throw new Refusal('Unbekannte Anfrage');
    newKey(account);
    return obsStatus(account);
  },

  'POST /api/onair/meta': ({ account }) => {
    if (!obs(account).stream) throw new Refusal('Die Übertragung wurde beendet.');
    return { viewers: 0, ready: true };
  },

  'POST /api/onair/stop': ({ account }) => {
    stopObs(account);
    return {};
  },
});
