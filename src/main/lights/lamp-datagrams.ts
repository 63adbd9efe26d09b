/** Sends what the page tells lamps on the local network, all from one socket that is opened when it is needed. */
import { createSocket, type Socket } from 'node:dgram';
import { isIPv4 } from 'node:net';
import type { BridgeArgs } from '../../shared/bridge';

/** Where Govee's lamps and strips with WLED listen: the page reaches no other program this way. */
const PORTS = [4003, 21_324];

let socket: Socket | null = null;

function openSocket(): Socket {
  const opened = createSocket({ type: 'udp4', reuseAddr: true });
  opened.on('error', () => {
    if (socket !== opened) return;
    socket = null;
    opened.close();
  });
  return opened;
}

export function sendToLamp({ host, port, data }: BridgeArgs<'rgbUdp'>[0]): void {
  if (!isIPv4(host) || !PORTS.includes(port) || data.length === 0) return;
  socket ??= openSocket();
  // A lamp that is gone for a moment is no reason to stop: the next colour follows at once.
  socket.send(data, port, host, () => {});
}
