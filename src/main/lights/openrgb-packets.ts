/** Packets of OpenRGB's network protocol in its version 0: a header, then the payload, all numbers little-endian. */

/** What a packet is about. */
export const ORGB = { COUNT: 0, DATA: 1, CLIENT_NAME: 50, UPDATE_LEDS: 1050, CUSTOM_MODE: 1100 } as const;

const MAGIC = 'ORGB';
export const HEADER_SIZE = 16;

export function orgbPacket(controller: number, id: number, payload: Uint8Array = Buffer.alloc(0)): Buffer {
  const packet = Buffer.alloc(HEADER_SIZE + payload.length);
  packet.write(MAGIC, 'latin1');
  packet.writeUInt32LE(controller, 4);
  packet.writeUInt32LE(id, 8);
  packet.writeUInt32LE(payload.length, 12);
  packet.set(payload, HEADER_SIZE);
  return packet;
}

/** Null where no packet begins. */
export function readHeader(bytes: Buffer): { id: number; size: number } | null {
  if (bytes.toString('latin1', 0, MAGIC.length) !== MAGIC) return null;
  return { id: bytes.readUInt32LE(8), size: bytes.readUInt32LE(12) };
}

/** Gives a controller's lights their colours: red, green and blue of each in turn. */
export function orgbLedPacket(controller: number, rgb: Uint8Array): Buffer {
  const count = Math.floor(rgb.length / 3);
  const payload = Buffer.alloc(6 + 4 * count);
  payload.writeUInt32LE(payload.length, 0);
  payload.writeUInt16LE(count, 4);
  for (let led = 0; led < count; led++) payload.set(rgb.subarray(3 * led, 3 * led + 3), 6 + 4 * led);
  return orgbPacket(controller, ORGB.UPDATE_LEDS, payload);
}

/** Goes through a controller's data; fails at its end. */
function createReader(data: Buffer) {
  let at = 0;
  const skip = (size: number) => {
    at += size;
    if (at > data.length) throw new RangeError('The data ends too early');
  };
  const short = () => {
    skip(2);
    return data.readUInt16LE(at - 2);
  };
  const text = () => {
    const length = short();
    skip(length);
    return data.toString('utf8', at - length, at).replace(/\0+$/, '');
  };
  return { skip, short, text };
}
type Reader = ReturnType<typeof createReader>;

const MOST_LEDS = 4096;

/** Goes from behind the name to the number of lights. */
function readLedCount({ skip, short, text }: Reader): number {
  // Description, version, serial number and location.
  for (let i = 0; i < 4; i++) text();
  const modes = short();
  skip(4);
  for (let i = 0; i < modes; i++) {
    text();
    skip(36);
    skip(4 * short());
  }
  const zones = short();
  for (let i = 0; i < zones; i++) {
    text();
    skip(16);
    skip(short());
  }
  const count = short();
  if (count > MOST_LEDS) throw new RangeError('No controller has so many lights');
  return count;
}

const MOST_COLORS = 2048;

/** The data ends with the lights' colours, which are counted as well; 0 when no such list is found. */
function countColors(data: Buffer): number {
  for (let count = Math.min(MOST_COLORS, Math.floor((data.length - 10) / 4)); count > 0; count--) {
    if (data.readUInt16LE(data.length - 4 * count - 2) === count) return count;
  }
  return 0;
}

/** Does what it can with data that other versions write differently. */
export function orgbParseController(data: Buffer): { name: string; leds: number } {
  let name = '';
  try {
    const reader = createReader(data);
    // The data's size and the kind of device.
    reader.skip(8);
    name = reader.text();
    return { name: name || 'RGB', leds: readLedCount(reader) };
  } catch {
    return { name: name || 'RGB', leds: countColors(data) };
  }
}
