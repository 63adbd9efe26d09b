/** Each device gets its commands in the order in which the user gave them: on a slow line a later one could come first. */
import { connect } from './connect-state';

/** Milliseconds: one that hangs, or an Echo that takes its time, doesn't hold up the pause that follows. */
const LONGEST_WAIT = 3000;

/** By device: the last command that is on its way. */
const onTheirWay = new Map<string, Promise<void>>();

export const isOnItsWay = (device: string) => onTheirWay.has(device);

/** Sends a command as soon as the device's earlier ones have arrived. */
export function inOrder<Answer>(device: string, send: () => Promise<Answer>): Promise<Answer> {
  const answer = onTheirWay.get(device)?.then(send) ?? send();
  const patience = new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT));
  const arrived = () => {
    if (onTheirWay.get(device) !== arrival) return;
    onTheirWay.delete(device);
    // Only now the device's time to act begins.
    if (connect.controlling?.device_id === device) connect.lastCmdAt = Date.now();
  };
  const arrival = Promise.race([answer, patience]).then(arrived, arrived);
  onTheirWay.set(device, arrival);
  return answer;
}
