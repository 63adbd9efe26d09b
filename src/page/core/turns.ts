/** Drops answers that arrive late: after a newer request of the same kind, or for a user who is gone. */
import { state } from './page';
import type { ReplyRecord } from './request';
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

/**
 * For what the page holds and many ask for anew, perhaps at once, such as the library. `take` gets the first good answer
 * and later ones, but none that was asked for before one that it has, and none for a user who is gone. Who gets no good
 * answer waits for those who have asked since.
 */
export function createReading<Answer extends ReplyRecord>(
  ask: () => Promise<Answer>,
  take: (answer: Answer) => void,
): () => Promise<Answer> {
  let [asked, taken] = [0, 0];
  let newest: Promise<Answer> | undefined;

  async function read(number: number): Promise<Answer> {
    const isTheirs = sameUser();
    const later = () => (number < asked ? newest : undefined);
    try {
      const answer = await ask();
      if (!isTheirs()) return { ...answer, ok: false };
      if (!answer.ok) return (await later()) ?? answer;
      if (number > taken) {
        taken = number;
        take(answer);
      }
      return answer;
    } catch (failure) {
      const answer = isTheirs() && (await later());
      if (answer) return answer;
      throw failure;
    }
  }
  return () => {
    asked++;
    newest = read(asked);
    return newest;
  };
}
