/** Work on the sound of whole tracks, one at a time, so that it never takes the computer from the music. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { onPlayingChange } from '../../player/playback/what-plays';

interface Turn {
  name: TrackName;
  begin: () => void;
  /** Ends the work, or the wait for it. */
  leave: () => void;
}

/** In the order in which they were asked for. */
const turns = new Set<Turn>();
let current: Turn | undefined;

/** What plays comes first. */
function beginNext(): void {
  const waiting = [...turns];
  current = waiting.find(({ name }) => name === state.currentTrackName) ?? waiting[0];
  current?.begin();
}

/**
 * Completes with null when the user leaves the track before its work is done, which the signal says. Who comes back before
 * the work has ended gets it anew.
 */
export async function inTurn<Result>(
  name: TrackName,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result | null> {
  const leaving = new AbortController();
  const { signal } = leaving;
  const turn: Turn = { name, begin: () => {}, leave: () => leaving.abort() };
  turns.add(turn);
  try {
    if (current) {
      await new Promise<void>((resolve, reject) => {
        turn.begin = resolve;
        signal.addEventListener('abort', reject);
      });
    } else current = turn;
    return await work(signal);
  } catch (failure) {
    if (!signal.aborted) throw failure;
    return name === state.currentTrackName ? inTurn(name, work) : null;
  } finally {
    turns.delete(turn);
    if (current === turn) beginNext();
  }
}

/** Whoever skips through songs needs none of those left behind. */
export function startTrackTurns(): void {
  let played: TrackName | null = null;
  onPlayingChange(() => {
    const left = played;
    played = state.currentTrackName;
    if (left === played) return;
    for (const turn of turns) if (turn.name === left) turn.leave();
  });
}
