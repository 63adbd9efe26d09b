/** What stays of a broadcast from the program, to be watched again. */

import type { Account } from '../accounts';
import type { World } from '../world';
import { djOf } from './djs';
import type { ProgramBroadcast } from './ingest';
import { recordings } from './recordings';

/**
 * Turns the broadcast's latest video time and its start from milliseconds into whole seconds, and
 * enters them in the world's list.
 */
export function recordBroadcast(world: World, account: Account, broadcast: ProgramBroadcast): void {
  const duration = Math.round((broadcast.stream.video?.time ?? 0) / 1000);
  const dj = djOf(world, account.id);
  // Under 500 ms of video rounds to 0 and leaves no entry.
  if (!dj || duration === 0) return;
  const all = recordings(world);
  // The 0 makes the first id 1 when the list is empty.
  const id = Math.max(0, ...all.map((recording) => recording.id)) + 1;
  const started = Math.floor(broadcast.startedAt / 1000);
  const title = broadcast.title || 'Live-Set';
  all.unshift({ id, title, dj, started, duration, views: 0, shared: false, keep: false });
}
