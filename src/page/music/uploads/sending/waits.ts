/** Waiting for what the server does with a song, and for the server itself. */
import { wait } from '../../../../shared/wait';

/** After so many questions, some ten minutes later, it is taken as lost. */
const MOST_QUESTIONS = 400;
const FIRST_QUESTIONS = 5;

/** Asks until there is an answer, at first more often; undefined when none comes, or when nobody waits any more. */
export async function waitFor<Answer>(
  ask: () => Promise<Answer | undefined>,
  [first, later]: readonly [number, number],
  open: AbortSignal,
): Promise<Answer | undefined> {
  for (let question = 0; question < MOST_QUESTIONS; question++) {
    await wait(question < FIRST_QUESTIONS ? first : later);
    if (open.aborted) return undefined;
    const answer = await ask();
    if (answer) return open.aborted ? undefined : answer;
  }
  return undefined;
}

/** How often, and how many milliseconds apart, it asks for what a lost connection has left unclear. */
const LOOKS = 3;
const BETWEEN_LOOKS = 2000;

/** Asks until the connection is back; undefined when nobody could say. */
export async function lookAgain<Answer>(ask: () => Promise<Answer | undefined>): Promise<Answer | undefined> {
  for (let look = 0; look < LOOKS; look++) {
    if (look > 0) await wait(BETWEEN_LOOKS);
    const answer = await ask();
    if (answer) return answer;
  }
  return undefined;
}
