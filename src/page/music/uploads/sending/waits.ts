/** Waiting for what the server does with a song. */

export const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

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
    await pause(question < FIRST_QUESTIONS ? first : later);
    if (open.aborted) return undefined;
    const answer = await ask();
    if (answer) return open.aborted ? undefined : answer;
  }
  return undefined;
}
