/** Sends what the page tells lamps on the local network. */
import { isIPv4 } from 'node:net';
import type { BridgeArgs } from '../../shared/bridge';
import { createDatagramSender } from './datagram-sender';

/** Where Govee's lamps and strips with WLED listen: the page reaches no other program this way. */
const PORTS = [4003, 21_324];

const sender = createDatagramSender({ mayBroadcast: false });

export function sendToLamp({ host, port, data }: BridgeArgs<'rgbUdp'>[0]): void {
  if (isIPv4(host) && PORTS.includes(port) && data.length > 0) sender.send(data, port, host);
}
