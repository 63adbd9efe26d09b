/** The connection to the Discord app on this computer: packets of JSON over a local pipe. */
import { randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** What a packet is. By the last two, either side finds out whether the other is still there. */
const [LOGIN, MESSAGE, FAREWELL, PING, PONG] = [0, 1, 2, 3, 4];
/** In bytes: a packet's kind and its length, both little-endian. */
const HEAD_SIZE = 8;
/** Discord's own are far smaller. Any program can wait at the pipe, and what it sends would fill the memory. */
const LARGEST_CONTENT = 1_000_000;
/** Each Discord that runs takes the first that is free. */
const PIPES = 10;

export interface DiscordConnection {
  send(command: string, args: object): void;
  close(): void;
  /** Completes when the connection has ended, whoever ended it. */
  closed: Promise<unknown>;
}

async function openPipe(): Promise<Socket> {
  const folder = process.platform === 'win32' ? '\\\\?\\pipe' : (process.env['XDG_RUNTIME_DIR'] ?? tmpdir());
  for (let index = 0; index < PIPES; index++) {
    const socket = connect(join(folder, `discord-ipc-${index}`));
    // What breaks it closes it too.
    socket.on('error', () => {});
    try {
      await once(socket, 'connect');
      return socket;
    } catch {
      // Nobody listens here.
    }
  }
  throw new Error('Discord is not running');
}

function write(socket: Socket, kind: number, content: string): void {
  const head = Buffer.alloc(HEAD_SIZE);
  head.writeUInt32LE(kind, 0);
  head.writeUInt32LE(Buffer.byteLength(content), 4);
  socket.write(Buffer.concat([head, Buffer.from(content)]));
}

function readPackets(socket: Socket, take: (kind: number, content: string) => void): void {
  let received = Buffer.alloc(0);
  socket.on('data', (data) => {
    received = Buffer.concat([received, data]);
    while (received.length >= HEAD_SIZE) {
      const length = received.readUInt32LE(4);
      if (length > LARGEST_CONTENT) {
        socket.destroy();
        return;
      }
      const end = HEAD_SIZE + length;
      if (received.length < end) return;
      try {
        take(received.readUInt32LE(0), received.toString('utf8', HEAD_SIZE, end));
      } catch {
        // Whoever sends this is not Discord.
        socket.destroy();
        return;
      }
      received = received.subarray(end);
    }
  });
}

/** Completes when Discord has accepted the login. `onRefusal` hears why Discord doesn't do what it is told. */
export async function logIn(
  applicationId: string,
  onRefusal: (reason: unknown) => void,
): Promise<DiscordConnection> {
  const socket = await openPipe();
  const closed = new Promise((resolve) => socket.once('close', resolve));
  const accepted = new Promise<void>((accept) => {
    readPackets(socket, (kind, content) => {
      if (kind === PING) write(socket, PONG, content);
      if (kind === FAREWELL) socket.destroy();
      if (kind !== MESSAGE) return;
      const { evt, data } = JSON.parse(content);
      if (evt === 'READY') accept();
      if (evt === 'ERROR') onRefusal(data?.message);
    });
  });
  write(socket, LOGIN, JSON.stringify({ v: 1, client_id: applicationId }));
  await Promise.race([accepted, closed.then(() => Promise.reject(new Error('Discord has hung up')))]);
  return {
    send: (cmd, args) => write(socket, MESSAGE, JSON.stringify({ cmd, args, nonce: randomUUID() })),
    close: () => socket.end(),
    closed,
  };
}
