/** Drops answers that arrive late: after a newer request of the same kind, or for a user who is gone. */
import { state } from './page';
import { onUserChange } from './session';

/**
 *     const turn = createTurns();
 *     const isCurrent = turn();
 *     const reply = await page.request('…');
 *     if (!isCurrent()) return;
 */
export function createTurns(): () => () => boolean {
  let newest = 0;
  onUserChange(() => newest++);
  return () => {
    const mine = ++newest;
    return () => mine === newest;
  };
}

/** For requests that don't replace one another: says later whether the user who is signed in now still is. */
export function sameUser(): () => boolean {
  const id = state.currentAuthUser?.id;
  return () => id === state.currentAuthUser?.id;
}
