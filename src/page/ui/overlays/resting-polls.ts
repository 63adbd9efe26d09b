/** The page's two fast polls rest while a dialog is open. The music plays on, and its end is still noticed. */
import { provide, state } from '../../core/page';
import type { Poll } from '../../core/poll';

declare module '../../core/page' {
  interface PageState {
    /** What an open dialog has stopped. */
    pausedNpTimer: Poll | null;
    pausedPollTimer: Poll | null;
  }
}
provide(state, { pausedNpTimer: null, pausedPollTimer: null });

const polls = [
  ['npTimer', 'pausedNpTimer'],
  ['pollTimer', 'pausedPollTimer'],
] as const;

export function restPolls(): void {
  for (const [running, paused] of polls) {
    if (!state[running]) continue;
    state[running].stop();
    state[paused] = state[running];
    state[running] = null;
  }
}

/** One that was started anew meanwhile stays the only one. */
export function wakePolls(): void {
  for (const [running, paused] of polls) {
    if (state[paused] && !state[running]) {
      state[running] = state[paused];
      state[running].resume();
    }
    state[paused] = null;
  }
}
