/**
 * Stands in for the Discord app: accepts every login on its local socket once the program has answered a ping, and notes
 * what it receives.
 */
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

interface Packet {
  /** 0 for a login, 1 for a command. */
  kind: number;
  message: Record<string, unknown>;
}

export interface DiscordApp {
  received: readonly Packet[];
  /** Programs look for the socket in the folder that XDG_RUNTIME_DIR names. */
  folder: string;
  /** Breaks all connections; new ones are accepted. */
  hangUp(): void;
  stop(): Promise<void>;
}

/** By these two, program and app find out whether the other is still there. */
const PING = 3;
const PONG = 4;
const READY = { cmd: 'DISPATCH', evt: 'READY', data: { v: 1 } };

/** A packet is its kind and its length, both little-endian, and JSON. */
function write(socket: Socket, message: unknown, kind = 1): void {
  const body = Buffer.from(JSON.stringify(message));
  const head = Buffer.alloc(8);
  head.writeUInt32LE(kind, 0);
  head.writeUInt32LE(body.length, 4);
  socket.write(Buffer.concat([head, body]));
}

function readPackets(socket: Socket, onPacket: (packet: Packet) => void): void {
  let waiting = Buffer.alloc(0);
  socket.on('data', (data) => {
    waiting = Buffer.concat([waiting, data]);
    while (waiting.length >= 8 && waiting.length >= 8 + waiting.readUInt32LE(4)) {
      const end = 8 + waiting.readUInt32LE(4);
      onPacket({ kind: waiting.readUInt32LE(0), message: JSON.parse(waiting.toString('utf8', 8, end)) });
      waiting = waiting.subarray(end);
    }
  });
}

export async function startDiscordApp(): Promise<DiscordApp> {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-discord-'));
  const received: Packet[] = [];
  const sockets = new Set<Socket>();
  const server = createServer((socket) => {
    sockets.add(socket);
    socket.on('error', () => {});
    readPackets(socket, ({ kind, message }) => {
      if (kind === PONG) {
        write(socket, READY);
        return;
      }
      received.push({ kind, message });
      const { cmd, nonce } = message;
      if (kind === 0) write(socket, { sent: 1 }, PING);
      else write(socket, { cmd, nonce, data: {} });
    });
  });
  server.listen(join(folder, 'discord-ipc-0'));
  await once(server, 'listening');
  const hangUp = () => {
    for (const socket of sockets) socket.destroy();
  };
  return {
    received,
    folder,
    hangUp,
    async stop() {
      hangUp();
      server.close();
      await rm(folder, { recursive: true, force: true });
    },
  };
}
