/** Lamps on the network, for tests of the running program. */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { onTestFinished } from 'vitest';

/** Of this PC too, but no other program's lamps listen there, nor those of a test that runs beside this one. */
export const LAMPS = `127.${1 + (process.pid >> 16)}.${(process.pid >> 8) & 255}.${process.pid & 255}`;

/** Answers the list of what the lamp hears, which grows. */
export async function openLamp(port: number): Promise<readonly Buffer[]> {
  const heard: Buffer[] = [];
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  socket.on('message', (datagram) => heard.push(datagram));
  socket.bind(port, LAMPS);
  onTestFinished(() => void socket.close());
  await once(socket, 'listening');
  return heard;
}
