/** Work on the sound of whole tracks, one at a time, so that it never takes the computer from the music. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';

const waiting: { name: TrackName; begin: () => void }[] = [];
let busy = false;

/** What plays comes first, the rest in the order in which it was asked for. */
export async function inTurn<Result>(name: TrackName, work: () => Promise<Result>): Promise<Result> {
  if (busy) await new Promise<void>((begin) => waiting.push({ name, begin }));
  busy = true;
  try {
    return await work();
  } finally {
    const playing = waiting.findIndex((other) => other.name === state.currentTrackName);
    const [next] = waiting.splice(Math.max(0, playing), 1);
    if (next) next.begin();
    else busy = false;
  }
}
