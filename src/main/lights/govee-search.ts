/** Asks the local network which lamps of Govee's there are. */
import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { networkInterfaces } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';
import type { BridgeAnswer } from '../../shared/bridge';

type GoveeScanEntry = BridgeAnswer<'rgbGoveeScan'>[number];

const GROUP = '239.255.255.250';
const LAMP_PORT = 4001;
const REPLY_PORT = 4002;
const REQUEST = '{"msg":{"cmd":"scan","data":{"account_topic":"reserve"}}}';
/** Milliseconds for which lamps may answer the first request, and the second one. */
const ANSWER_TIMES = [600, 1600];
/** More than any home has: the rest is a flood, which would drown the page. */
const MOST_LAMPS = 500;

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Null for any other datagram. */
function readReply(text: string, sender: string): GoveeScanEntry | null {
  try {
    const { msg } = JSON.parse(text);
    if (msg.cmd !== 'scan') return null;
    const { ip, sku, device } = msg.data;
    return { ip: textOf(ip) || sender, sku: textOf(sku), id: textOf(device) };
  } catch {
    return null;
  }
}

/** Asks in each network that the PC is in: the system would choose one alone, and often that of a virtual machine. */
async function request(socket: Socket): Promise<void> {
  const addresses = Object.values(networkInterfaces()).flatMap((addresses) => addresses ?? []);
  for (const { address, family } of addresses) {
    if (family !== 'IPv4') continue;
    try {
      socket.setMulticastInterface(address);
      await new Promise((sent) => socket.send(REQUEST, LAMP_PORT, GROUP, sent));
    } catch {
      // This network has just gone.
    }
  }
}

async function search(): Promise<GoveeScanEntry[]> {
  const found = new Map<string, GoveeScanEntry>();
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  socket.on('error', () => {});
  socket.on('message', (reply, { address }) => {
    const lamp = readReply(reply.toString(), address);
    if (lamp && found.size < MOST_LAMPS) found.set(lamp.ip, lamp);
  });
  try {
    await once(socket.bind(REPLY_PORT), 'listening');
    for (const time of ANSWER_TIMES) {
      await request(socket);
      await wait(time);
    }
  } catch {
    // Another program has the port for itself.
  }
  socket.close();
  return [...found.values()];
}

let running: Promise<GoveeScanEntry[]> | undefined;

/** In the order in which they answered; never fails. Of two searches at a time, only one would hear the lamps. */
export function findGoveeLamps(): Promise<GoveeScanEntry[]> {
  running ??= search().finally(() => {
    running = undefined;
  });
  return running;
}
