/** What a listener's player is told about a broadcast while it runs. */

import type { Account } from '../../accounts';
import { type Broadcast, broadcastOf, placeAt } from '../../live/broadcasts';
import { type Dj, djOf, followedBy } from '../../live/djs';
import { finishedSegments } from '../../live/film';
import { fromProgram, programBroadcast } from '../../live/ingest';
import { songs } from '../../music/catalogue';
import { openRoutes, Refusal } from '../../routing';

const SONGS_LOGGED = 4;

/** What the DJ's program has played of late, from the oldest song on. */
function logOf(dj: Dj, { startedAt, screen, cam, song }: Broadcast): object[] {
  if (!song) return [{ at: startedAt / 1000, track: null, playing: false, screen, cam }];
  const log: object[] = [];
  for (let elapsed = Date.now() - startedAt; elapsed >= 0 && log.length < SONGS_LOGGED; ) {
    const place = placeAt(dj, elapsed);
    if (!place) break;
    const { trackName: file, title, artist } = place.track;
    const at = (startedAt + elapsed - place.positionMs) / 1000;
    log.unshift({ at, track: { file, title, artist }, playing: true, screen, cam });
    elapsed -= place.positionMs + 1;
  }
  return log;
}

/** The same of an account that is live, from what its program has reported. */
const reportedLog = (account: Account, startedAt: number) =>
  fromProgram(account)
    .reports.filter(({ at }) => at >= startedAt)
    .map(({ at, track, playing, screen, cam }) => {
      const song = songs.find(({ trackName }) => trackName === track);
      const known = track && { file: track, title: song?.title ?? track, artist: song?.artist ?? '' };
      return { at: at / 1000, track: known, playing, screen, cam };
    });

export const watchRoutes = openRoutes({
  'GET /api/onair/watch/:dj': async ({ world, account, params, query }) => {
    const dj = djOf(world, Number(params.dj));
    if (!dj) throw new Refusal('Diesen DJ gibt es nicht', 404);
    const server_now = Date.now() / 1000;
    const sender = world.account(dj.id);
    const sent = sender && programBroadcast(sender);
    sent?.watchedBy(query.get('vid') ?? '');
    const broadcast = broadcastOf(world, dj);
    if (!broadcast) return { live: false, server_now };
    const following = account ? followedBy(account).has(dj.id) : false;
    return {
      live: true,
      ready: (await sent?.isReady()) ?? finishedSegments(broadcast.startedAt) > 2,
      server_now,
      hls: `/api/onair/hls/${dj.id}/live.m3u8`,
      dj: { id: dj.id, name: dj.name, avatar: dj.avatar, following },
      title: broadcast.title,
      viewers: sent ? broadcast.viewers : broadcast.viewers + 1,
      log: sent ? reportedLog(sender, broadcast.startedAt) : logOf(dj, broadcast),
    };
  },
});
