/** Who is live, since when and with what: DJs by the clock, and accounts that OBS sends for. */

import type { Account } from '../accounts';
import { type Song, songs } from '../music/catalogue';
import { placeInRound } from '../people/deck';
import type { World } from '../world';
import { type Dj, djOf } from './djs';
import { fromProgram, programBroadcast } from './ingest';
import { obs } from './obs';

export interface Broadcast {
  /** Unix milliseconds. */
  startedAt: number;
  title: string;
  screen: boolean;
  cam: boolean;
  viewers: number;
  song?: Song;
}

const MINUTE = 60_000;

/** The song that a DJ has come to, and where in it; each begins the round with another one. */
export function placeAt(dj: Pick<Dj, 'id'>, elapsedMs: number) {
  const first = dj.id % songs.length;
  return placeInRound([...songs.slice(first), ...songs.slice(0, first)], elapsedMs);
}

/** One that an account's program or OBS sends, with what the program has said of it last. */
function sentBroadcast(account: Account, startedAt: number, title: string, viewers = 0): Broadcast {
  const report = fromProgram(account).reports.findLast(({ at }) => at >= startedAt);
  const song = songs.find(({ trackName }) => trackName === report?.track);
  return {
    startedAt,
    title: report?.title || title,
    screen: report?.screen ?? true,
    cam: report?.cam ?? false,
    viewers,
    ...(song && { song }),
  };
}

export function broadcastOf(world: World, dj: Dj): Broadcast | undefined {
  const account = world.account(dj.id);
  const sent = account && programBroadcast(account);
  if (sent) return sentBroadcast(account, sent.startedAt, sent.title || 'Live-Set', sent.viewers);
  const stream = account && obs(account).stream;
  if (stream) return sentBroadcast(account, stream.startedAt, 'Live mit OBS');
  const [live, rests] = dj.rhythm;
  const elapsed = Date.now() % ((live + rests) * MINUTE);
  if (elapsed >= live * MINUTE) return undefined;
  const song = placeAt(dj, elapsed)?.track;
  return {
    startedAt: Date.now() - elapsed,
    title: dj.title,
    screen: dj.screen,
    cam: dj.cam,
    viewers: Math.round(dj.fans / 30 + 2 * Math.sin(Date.now() / 40_000 + dj.id) + 2),
    ...(song && { song }),
  };
}

/** The broadcast of the DJ with this id. */
export function broadcastBy(world: World, id: number): Broadcast | undefined {
  const dj = djOf(world, id);
  return dj && broadcastOf(world, dj);
}
