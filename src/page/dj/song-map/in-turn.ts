/** Heavy work on tracks: one at a time, and first of all on the one that plays. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';

const waiting: { name: TrackName; start: () => void }[] = [];
let isBusy = false;

export async function inTurn<Result>(name: TrackName, work: () => Promise<Result>): Promise<Result> {
  if (isBusy) await new Promise<void>((start) => waiting.push({ name, start }));
  isBusy = true;
  try {
    return await work();
  } finally {
    const playing = waiting.findIndex((other) => other.name === state.currentTrackName);
    const [next] = waiting.splice(Math.max(0, playing), 1);
    if (next) next.start();
    else isBusy = false;
  }
}
