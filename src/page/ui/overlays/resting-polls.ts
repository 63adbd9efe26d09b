/** The page's two fast polls rest while a dialog is open. The music plays on, and its end is still noticed. */
import { state } from '../../core/page';
import type { Poll } from '../../core/poll';

const POLLS = ['npTimer', 'pollTimer'] as const;

/** What an open dialog has stopped. */
const resting = new Map<(typeof POLLS)[number], Poll>();

export function restPolls(): void {
  for (const name of POLLS) {
    const poll = state[name];
    if (!poll) continue;
    poll.stop();
    resting.set(name, poll);
    state[name] = null;
  }
}

/** One that was started anew meanwhile stays the only one. */
export function wakePolls(): void {
  for (const [name, poll] of resting) {
    if (state[name]) continue;
    state[name] = poll;
    poll.resume();
  }
  resting.clear();
}
