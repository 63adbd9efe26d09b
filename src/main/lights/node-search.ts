/** Asks the local network which Art-Net nodes there are. */
import { createSocket } from 'node:dgram';
import { networkInterfaces } from 'node:os';
import type { ArtNetNode } from '../../shared/records';
import { ARTNET_PORT, artnetPoll, readPollReply } from './dmx-packets';

/** In milliseconds. */
const LONGEST_SEARCH = 1600;
/** More than any stage has: the rest is a flood, which would drown the page. */
const MOST_NODES = 500;

/** The last address of a network reaches all of it. */
function broadcastAddress(address: string, netmask: string): string {
  const mask = netmask.split('.').map(Number);
  return address
    .split('.')
    .map((octet, index) => Number(octet) | (~(mask[index] ?? 255) & 255))
    .join('.');
}

function targets(): Set<string> {
  const networks = Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address, netmask }) => broadcastAddress(address, netmask));
  // Art-Net's own network comes besides those of the PC.
  return new Set(['255.255.255.255', '2.255.255.255', ...networks]);
}

export function findArtNetNodes(): Promise<ArtNetNode[]> {
  return new Promise((resolve) => {
    const found = new Map<string, ArtNetNode>();
    const socket = createSocket({ type: 'udp4', reuseAddr: true });
    let isOver = false;
    const finish = () => {
      if (isOver) return;
      isOver = true;
      clearTimeout(timer);
      socket.close();
      resolve([...found.values()]);
    };
    const timer = setTimeout(finish, LONGEST_SEARCH);
    socket.on('error', finish);
    socket.on('message', (packet, { address }) => {
      const node = readPollReply(packet, address);
      if (node && found.size < MOST_NODES) found.set(node.ip, node);
    });
    socket.bind(ARTNET_PORT, () => {
      socket.setBroadcast(true);
      for (const target of targets()) socket.send(artnetPoll(), ARTNET_PORT, target, () => {});
    });
  });
}
