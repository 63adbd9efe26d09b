/** The one connection to OpenRGB, the program through which the lights of the PC's parts are reached. */
import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import type { BridgeAnswer, BridgeArgs } from '../../shared/bridge';
import { clamp } from '../../shared/clamp';
import {
  HEADER_SIZE,
  ORGB,
  orgbLedPacket,
  orgbPacket,
  orgbParseController,
  readHeader,
} from './openrgb-packets';

const HOST = '127.0.0.1';
const PORT = 6742;
const CLIENT_NAME = Buffer.from('Kavoron\0');
/** In milliseconds. */
const LONGEST_CONNECT = 4000;
const LONGEST_ANSWER = 3000;
const MOST_CONTROLLERS = 64;
/** In bytes: what a packet may hold, and what may wait to be sent before colours are left out. */
const LARGEST_PAYLOAD = 4 << 20;
const MOST_WAITING = 256 << 10;

type Answer = BridgeAnswer<'rgbOrgbConnect'>;

class Connection {
  /** Whether the page has been told that it stands. */
  isReady = false;
  private readonly socket: Socket;
  private received = Buffer.alloc(0);
  /** Who waits for a packet. */
  private wait?: { id: number; take(payload: Buffer): void; fail(failure: Error): void };
  /** Controllers that show what they are told; the others run effects of their own. */
  private readonly direct = new Set<number>();

  constructor(host: string, port: number, onClose: (connection: Connection) => void) {
    this.socket = connect({ host, port, noDelay: true, timeout: LONGEST_CONNECT });
    this.socket.on('timeout', () => this.close('timeout'));
    this.socket.on('data', (bytes) => this.receive(bytes));
    this.socket.on('error', (failure) => this.wait?.fail(failure));
    this.socket.on('close', () => {
      this.wait?.fail(new Error('closed'));
      onClose(this);
    });
  }

  close(reason = 'closed'): void {
    this.socket.destroy(new Error(reason));
  }

  async listDevices(): Promise<Answer['devices']> {
    await once(this.socket, 'connect');
    this.socket.setTimeout(0);
    this.socket.write(orgbPacket(0, ORGB.CLIENT_NAME, CLIENT_NAME));
    const count = (await this.ask(ORGB.COUNT)).readUInt32LE();
    const devices: Answer['devices'] = [];
    for (let idx = 0; idx < Math.min(MOST_CONTROLLERS, count); idx++) {
      devices.push({ idx, ...orgbParseController(await this.ask(ORGB.DATA, idx)) });
    }
    return devices;
  }

  show(controller: number, rgb: Uint8Array): void {
    if (!this.direct.has(controller)) {
      this.direct.add(controller);
      this.socket.write(orgbPacket(controller, ORGB.CUSTOM_MODE));
    }
    // A slow server gets fewer colours, not later ones.
    if (this.socket.writableLength < MOST_WAITING) this.socket.write(orgbLedPacket(controller, rgb));
  }

  private async ask(id: number, controller = 0): Promise<Buffer> {
    const timer = setTimeout(() => this.close('timeout'), LONGEST_ANSWER);
    this.socket.write(orgbPacket(controller, id));
    try {
      return await new Promise((take, fail) => {
        this.wait = { id, take, fail };
      });
    } finally {
      clearTimeout(timer);
    }
  }

  private receive(bytes: Buffer): void {
    this.received = Buffer.concat([this.received, bytes]);
    while (this.received.length >= HEADER_SIZE) {
      const header = readHeader(this.received);
      if (!header) {
        // Where the next packet begins can't be told.
        this.received = Buffer.alloc(0);
        return;
      }
      const end = HEADER_SIZE + header.size;
      if (header.size > LARGEST_PAYLOAD) this.close();
      if (this.received.length < end) return;
      if (header.id === this.wait?.id) this.wait.take(this.received.subarray(HEADER_SIZE, end));
      this.received = this.received.subarray(end);
    }
  }
}

let current: Connection | null = null;

export function closeOrgb(): void {
  const closing = current;
  current = null;
  closing?.close();
}

/** Connects anew in any case; `onLost` is called when the connection breaks after that has succeeded. */
export async function connectOrgb(
  { host, port }: BridgeArgs<'rgbOrgbConnect'>[0],
  onLost: () => void,
): Promise<Answer> {
  closeOrgb();
  const wantedPort = clamp(Math.trunc(port) || PORT, 1, 65_535);
  const connection = new Connection(host || HOST, wantedPort, (closed) => {
    if (current !== closed) return;
    current = null;
    if (closed.isReady) onLost();
  });
  current = connection;
  try {
    const devices = await connection.listDevices();
    connection.isReady = true;
    return { ok: true, devices };
  } catch (failure) {
    connection.close();
    const { code, message } = failure as NodeJS.ErrnoException;
    return { ok: false, devices: [], error: code || message || 'error' };
  }
}

export function showOrgbColors({ idx, rgb }: BridgeArgs<'rgbOrgbLeds'>[0]): void {
  if (current?.isReady) current.show(idx, rgb);
}
