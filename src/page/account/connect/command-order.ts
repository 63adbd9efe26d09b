/** Each device gets its commands in the order in which the user gave them. */
import { createOrder, type Order } from '../../core/order';
import { isNoNews, type ReplyRecord } from '../../core/request';
import { connect } from './connect-state';

/** What became of a command. A lost one may have been carried out all the same. */
export type Outcome = 'taken' | 'refused' | 'lost';

export function commandOutcome(reply: ReplyRecord): Outcome {
  if (reply.ok) return 'taken';
  return isNoNews(reply) ? 'lost' : 'refused';
}

const orders = new Map<string, Order>();

export const isOnItsWay = (device: string) => orders.get(device)?.isBusy() === true;

export function inOrder<Answer>(device: string, send: () => Promise<Answer>): Promise<Answer> {
  const order =
    orders.get(device) ??
    createOrder(() => {
      // Only now the device's time to act begins.
      if (connect.controlling?.device_id === device) connect.lastCmdAt = Date.now();
    });
  orders.set(device, order);
  return order.send(send);
}
