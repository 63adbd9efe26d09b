/** What a program that is live tells the server, and the stream that viewers get of it. */

import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { fromProgram, ProgramBroadcast, programBroadcast } from '../../live/ingest';
import { recordBroadcast } from '../../live/new-recording';
import { obs, stopObs } from '../../live/obs';
import { openRoutes, Refusal, routes } from '../../routing';

/**
 * Stands in when there is no broadcast or its end is an empty text; the || in ended covers both.
 */
const OVER = 'Die Übertragung wurde beendet.';
const QUALITIES = ['480', '720', '1080'];

/** Such an answer ends the broadcast in the program too. */
const ended = (account: Account) => ({
  ok: false,
  ended: true,
  error: fromProgram(account).broadcast?.end || OVER,
});

export const ingestRoutes = [
  ...routes({
    'POST /api/onair/start': async ({ account, body }) => {
      // Checked before anything is stopped, so a refused start leaves a running broadcast as it
      // was.
      if (!QUALITIES.includes(body.text('quality'))) throw new Refusal('Diese Qualität gibt es nicht');
      // An account has one program broadcast at a time. The former is awaited before the next
      // takes its place in fromProgram.
      await programBroadcast(account)?.stop('Du bist auf einem anderen Gerät live gegangen.');
      const broadcast = new ProgramBroadcast(body.text('title'), body.text('quality'), body.text('codec'));
      // The reports start empty, or songs told during the former broadcast would count towards
      // this one.
      assign(fromProgram(account), { broadcast, reports: [] });
      return { sid: broadcast.sid };
    },

    'POST /api/onair/ingest': ({ account, query, bytes }) => {
      const broadcast = programBroadcast(account);
      // A device that still sends for a former broadcast has another sid. It is told to end, and
      // its parts don't get into the new stream.
      if (!broadcast || broadcast.sid !== query.get('sid')) return ended(account);
      // Number(null) would be 0 and pass as a valid first part, so a missing seq is made NaN and
      // refused.
      const seq = Number(query.get('seq') ?? Number.NaN);
      if (!Number.isInteger(seq) || seq < 0 || bytes.length === 0) throw new Refusal('Der Teil ist leer');
      broadcast.take(seq, bytes);
      // Looked at again after take, since the broadcast may have an end by then.
      if (broadcast.end !== undefined) return ended(account);
      return { viewers: broadcast.viewers, speed: broadcast.speed, copy: broadcast.copiesVideo };
    },

    'POST /api/onair/meta': async ({ account, body }) => {
      const broadcast = programBroadcast(account);
      // OBS sends its picture by another way but tells its songs here, so either kind of broadcast
      // will do.
      if (!broadcast && !obs(account).stream) return ended(account);
      fromProgram(account).reports.push({
        at: Date.now(),
        track: body.text('track') || null,
        playing: body.flag('playing'),
        position_ms: body.number('position_ms'),
        duration_ms: body.number('duration_ms'),
        screen: body.flag('screen'),
        cam: body.flag('cam'),
        title: body.text('title'),
      });
      // For OBS alone there is no program broadcast, and the answer is 0 viewers and ready.
      return { viewers: broadcast?.viewers ?? 0, ready: (await broadcast?.isReady()) ?? true };
    },

    'POST /api/onair/stop': async ({ world, account, body }) => {
      const broadcast = programBroadcast(account);
      const sid = body.text('sid');
      // One that has begun since on another device goes on.
      if (broadcast && (sid === '' || sid === broadcast.sid)) {
        // Stopped before it is recorded, so the recording is made from a finished broadcast.
        await broadcast.stop();
        recordBroadcast(world, account, broadcast);
      }
      // An empty sid means whatever is live, OBS included. A program that names its own sid leaves
      // OBS running.
      if (sid === '') stopObs(account);
      return {};
    },

    'POST /api/onair/speedtest': () => ({ server: 'waitress' }),
  }),

  // Players ask without a sign-in.
  ...openRoutes({
    'GET /api/onair/studio/:dj/:file': ({ world, params }) => {
      const dj = world.account(params.dj);
      const broadcast = dj && programBroadcast(dj);
      if (!broadcast) throw new Refusal('Diese Sendung ist vorbei', 404);
      return broadcast.file(params.file);
    },
  }),
];
