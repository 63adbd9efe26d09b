/** Stands in for OpenRGB, with its protocol in version 0: lists controllers, and remembers what they are told. */
import { once } from 'node:events';
import { type AddressInfo, createServer, type Socket } from 'node:net';

export interface Controller {
  name: string;
  leds: number;
}

/** As controllers describe themselves: texts have their length in front, and a NUL at their end. */
export function describeController({ name, leds }: Controller): Buffer {
  const short = (value: number) => Buffer.from([value & 255, value >> 8]);
  const text = (value: string) => {
    const bytes = Buffer.from(`${value}\0`);
    return Buffer.concat([short(bytes.length), bytes]);
  };
  const led = (_: unknown, index: number) => Buffer.concat([text(`LED ${index}`), Buffer.alloc(4)]);
  const parts = [
    Buffer.alloc(4),
    text(name),
    text('Tastatur'),
    text('1.0'),
    text(''),
    text('USB'),
    // Two modes, of which one has colours of its own.
    short(2),
    Buffer.alloc(4),
    text('Direct'),
    Buffer.alloc(36),
    short(0),
    text('Static'),
    Buffer.alloc(36),
    short(2),
    Buffer.alloc(8),
    // Two zones, of which one is a matrix.
    short(2),
    text('Tasten'),
    Buffer.alloc(16),
    short(20),
    Buffer.alloc(20),
    text('Rand'),
    Buffer.alloc(16),
    short(0),
    short(leds),
    ...Array.from({ length: leds }, led),
    short(leds),
    Buffer.alloc(4 * leds),
  ];
  const data = Buffer.concat([Buffer.alloc(4), ...parts]);
  data.writeUInt32LE(data.length);
  return data;
}

export interface OpenRgbServer {
  port: number;
  /** What arrived: the packet's id, its controller, and the payload. */
  packets: (readonly [id: number, controller: number, payload: Buffer])[];
  /** Ends the connections, as when OpenRGB is closed. */
  close(): Promise<void>;
}

export async function startOpenRgb(controllers: readonly Controller[], port = 0): Promise<OpenRgbServer> {
  const packets: OpenRgbServer['packets'] = [];
  const sockets = new Set<Socket>();

  function answer(socket: Socket, id: number, controller: number): void {
    const count = Buffer.alloc(4);
    count.writeUInt32LE(controllers.length);
    const asked = controllers[controller];
    const payload = { 0: count, 1: asked && describeController(asked) }[id];
    if (!payload) return;
    const header = Buffer.from('ORGB            ');
    header.writeUInt32LE(controller, 4);
    header.writeUInt32LE(id, 8);
    header.writeUInt32LE(payload.length, 12);
    // Networks deliver in pieces.
    socket.write(header.subarray(0, 7));
    setImmediate(() => socket.write(Buffer.concat([header.subarray(7), payload])));
  }

  const server = createServer({ noDelay: true }, (socket) => {
    sockets.add(socket);
    let rest = Buffer.alloc(0);
    socket.on('error', () => {});
    socket.on('close', () => sockets.delete(socket));
    socket.on('data', (bytes) => {
      rest = Buffer.concat([rest, bytes]);
      while (rest.length >= 16 && rest.length >= 16 + rest.readUInt32LE(12)) {
        const [controller, id, size] = [rest.readUInt32LE(4), rest.readUInt32LE(8), rest.readUInt32LE(12)];
        packets.push([id, controller, rest.subarray(16, 16 + size)]);
        rest = rest.subarray(16 + size);
        answer(socket, id, controller);
      }
    });
  });
  server.listen(port, '127.0.0.1');
  await once(server, 'listening');
  return {
    packets,
    port: (server.address() as AddressInfo).port,
    async close() {
      for (const socket of sockets) socket.destroy();
      server.close();
      await once(server, 'close');
    },
  };
}
