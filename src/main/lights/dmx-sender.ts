/** Sends DMX universes over the network, all from one socket that is opened when it is needed. */
import { createSocket, type Socket } from 'node:dgram';
import { isIPv4 } from 'node:net';
import type { DmxUniverseMessage } from '../../shared/records';
import { ARTNET_PORT, artnetPacket, SACN_PORT, sacnMulticast, sacnPacket } from './dmx-packets';

let socket: Socket | null = null;
/** From 1 to 255: receivers tell late packets by it. */
let sequence = 0;

function openSocket(): Socket {
  const opened = createSocket({ type: 'udp4', reuseAddr: true });
  opened.on('error', () => {
    if (socket !== opened) return;
    socket = null;
    opened.close();
  });
  opened.bind(0, () => opened.setBroadcast(true));
  return opened;
}

const within = (low: number, value: number, high: number): number => Math.min(high, Math.max(low, value | 0));

export function sendUniverse({ proto, data, ...message }: DmxUniverseMessage): void {
  const host = message.host.trim();
  if (host && !isIPv4(host)) return;
  socket ??= openSocket();
  sequence = (sequence % 255) + 1;
  // A network that is gone for a moment is no reason to stop: the next frame follows at once.
  const ignore = () => {};
  if (proto === 'sacn') {
    const universe = within(1, message.universe, 63_999);
    socket.send(sacnPacket(universe, data, sequence), SACN_PORT, host || sacnMulticast(universe), ignore);
  } else {
    const universe = within(0, message.universe, 32_767);
    socket.send(artnetPacket(universe, data, sequence), ARTNET_PORT, host || '255.255.255.255', ignore);
  }
}

export function closeSender(): void {
  const closing = socket;
  socket = null;
  // What was sent last, the lamps' darkness, still has to leave.
  setImmediate(() => closing?.close());
}
