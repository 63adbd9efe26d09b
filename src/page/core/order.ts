/** Commands that have to arrive in the order in which the user gave them: on a slow line a later one could come first. */

/** Milliseconds: one that hangs doesn't hold up the pause that follows. */
import { wait } from '../../shared/wait';

const LONGEST_WAIT = 3000;

export interface Order {
  /** Sends a command as soon as the earlier ones have arrived. */
  send<Answer>(command: () => Promise<Answer>): Promise<Answer>;
  /** Whether a command is on its way. */
  isBusy(): boolean;
}

/** `onArrived` is called when the last of them has arrived. */
export function createOrder(onArrived = () => {}): Order {
  let last: Promise<void> | undefined;
  return {
    send(command) {
      const answer = last?.then(command) ?? command();
      const patience = wait(LONGEST_WAIT);
      const arrived = () => {
        if (last !== arrival) return;
        last = undefined;
        onArrived();
      };
      const arrival = Promise.race([answer, patience]).then(arrived, arrived);
      last = arrival;
      return answer;
    },
    isBusy: () => last !== undefined,
  };
}
