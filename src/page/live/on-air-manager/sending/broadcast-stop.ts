/** Has the server end a broadcast. */
import { wait } from '../../../../shared/wait';
import { mayWorkLater } from '../../../core/request';
import { askOnAir } from '../../on-air/on-air-request';

/** One that the server has begun. */
export interface OpenBroadcast {
  sid: string | number;
  /** Whose it is: nobody may be signed in any more when it ends. */
  token: string;
}

/** In milliseconds. */
const LONGEST_STOP = 3000;
const RETRIES = [2000, 5000, 10_000];

/** Ends one broadcast, or without an id whatever runs for the user. Says whether the server has heard it. */
export async function stopOnServer(token: string, sid?: string | number): Promise<boolean> {
  const json = sid === undefined ? {} : { sid };
  const options = { json, token, keepalive: true, timeLimit: LONGEST_STOP };
  return !mayWorkLater(await askOnAir('/api/onair/stop', options));
}

/** Viewers would look at a still picture until the server notices by itself. */
export async function insistOnStop({ token, sid }: OpenBroadcast): Promise<void> {
  for (const time of RETRIES) {
    await wait(time);
    if (await stopOnServer(token, sid)) return;
  }
}
