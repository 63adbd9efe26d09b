/** Sends DMX universes over the network. */
import { isIPv4 } from 'node:net';
import { clamp } from '../../shared/clamp';
import type { DmxUniverseMessage } from '../../shared/records';
import { createDatagramSender } from './datagram-sender';
import { ARTNET_PORT, artnetPacket, SACN_PORT, sacnMulticast, sacnPacket } from './dmx-packets';

const sender = createDatagramSender({ mayBroadcast: true });
/** From 1 to 255: receivers tell late packets by it. */
let sequence = 0;

const within = (low: number, value: number, high: number): number => clamp(value | 0, low, high);

export function sendUniverse({ proto, data, ...message }: DmxUniverseMessage): void {
  const host = message.host.trim();
  if (host && !isIPv4(host)) return;
  sequence = (sequence % 255) + 1;
  if (proto === 'sacn') {
    const universe = within(1, message.universe, 63_999);
    sender.send(sacnPacket(universe, data, sequence), SACN_PORT, host || sacnMulticast(universe));
  } else {
    const universe = within(0, message.universe, 32_767);
    sender.send(artnetPacket(universe, data, sequence), ARTNET_PORT, host || '255.255.255.255');
  }
}

export const closeSender = (): void => sender.close();
