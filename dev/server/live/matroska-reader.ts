/** Reads a Matroska or WebM stream while it grows, and refuses what a player couldn't show. */

export interface Track {
  /** Such as "V_MPEG4/ISO/AVC". */
  codec: string;
  isVideo: boolean;
  /** When its latest block plays, in milliseconds; undefined before the first. */
  time?: number;
  /** The longest time between two blocks. */
  gap: number;
  blocks: number;
}

const EBML = 0x1a45dfa3;
const SEGMENT = 0x18538067;
const CLUSTER = 0x1f43b675;
const CLUSTER_START = Buffer.from('1f43b675', 'hex');
const TRACKS = 0x1654ae6b;
const TIMESTAMP = 0xe7;
const SIMPLE_BLOCK = 0xa3;
const BLOCK_GROUP = 0xa0;
const BLOCK = 0xa1;
/** These say nothing that a live stream is played by: Info, SeekHead, Cues, Tags, Void, CRC-32, Position, PrevSize. */
const PASSED_OVER = [0x1549a966, 0x114d9b74, 0x1c53bb6b, 0x1254c367, 0xec, 0xbf, 0xa7, 0xab];

const LARGEST_ELEMENT = 20 * 2 ** 20;

interface Element {
  id: number;
  /** Undefined for an element that lasts until the next of its kind. */
  size: number | undefined;
  bodyAt: number;
}

/** How many bytes a number has whose first byte this is. */
const lengthOf = (first: number) => Math.clz32(first) - 23;

/** Undefined when the element's start isn't there in whole yet. */
function readStart(bytes: Buffer, at: number): Element | undefined {
  const idLength = lengthOf(bytes[at] ?? 1);
  const sizeAt = at + idLength;
  const sizeLength = lengthOf(bytes[sizeAt] ?? 1);
  const bodyAt = sizeAt + sizeLength;
  if (bodyAt > bytes.length) return undefined;
  if (idLength > 4 || sizeLength > 8) throw new Error('No element begins here');
  const unknown = 2n ** BigInt(7 * sizeLength) - 1n;
  const size = BigInt(`0x${bytes.toString('hex', sizeAt, bodyAt)}`) & unknown;
  return { id: bytes.readUIntBE(at, idLength), size: size === unknown ? undefined : Number(size), bodyAt };
}

/** The elements that a body holds, by id. */
function childrenOf(body: Buffer): [id: number, body: Buffer][] {
  const children: [number, Buffer][] = [];
  for (let at = 0; at < body.length; ) {
    const start = readStart(body, at);
    if (!start || start.size === undefined || start.bodyAt + start.size > body.length) {
      throw new Error('An element is longer than the one around it');
    }
    at = start.bodyAt + start.size;
    children.push([start.id, body.subarray(start.bodyAt, at)]);
  }
  return children;
}

const numberIn = (body: Buffer | undefined) => (body?.length ? Number(`0x${body.toString('hex')}`) : 0);

export class MatroskaReader {
  readonly tracks = new Map<number, Track>();
  private rest = Buffer.alloc(0);
  private cluster: number | undefined;
  private hasBegun = false;
  private isLost = false;

  /** How long the stream is by now, in milliseconds. */
  get time(): number {
    return Math.max(0, ...[...this.tracks.values()].map(({ time = 0 }) => time));
  }

  get video(): Track | undefined {
    return [...this.tracks.values()].find(({ isVideo }) => isVideo);
  }

  /** After a gap: whatever comes is read again from its next cluster on. */
  skip(): void {
    this.isLost = true;
    this.rest = Buffer.alloc(0);
  }

  /** Takes the next bytes, cut anywhere. */
  push(bytes: Buffer): void {
    this.rest = Buffer.concat([this.rest, bytes]);
    if (this.isLost) {
      const next = this.rest.indexOf(CLUSTER_START);
      if (next < 0) return;
      this.rest = this.rest.subarray(next);
      this.isLost = false;
    }
    let at = 0;
    for (;;) {
      const start = readStart(this.rest, at);
      if (!start) break;
      if (!this.hasBegun && start.id !== EBML) throw new Error('The stream begins without a header');
      if (start.id === SEGMENT || start.id === CLUSTER) {
        this.cluster = undefined;
        at = start.bodyAt;
        continue;
      }
      if (start.size === undefined || start.size > LARGEST_ELEMENT) {
        throw new Error(`Element ${start.id.toString(16)} has no end`);
      }
      const end = start.bodyAt + start.size;
      if (end > this.rest.length) break;
      this.read(start.id, this.rest.subarray(start.bodyAt, end));
      at = end;
    }
    this.rest = this.rest.subarray(at);
  }

  private read(id: number, body: Buffer): void {
    if (id === EBML) this.readHeader(body);
    else if (id === TRACKS) for (const [, entry] of childrenOf(body)) this.readTrack(entry);
    else if (id === TIMESTAMP) this.cluster = numberIn(body);
    else if (id === SIMPLE_BLOCK) this.readBlock(body);
    else if (id === BLOCK_GROUP) {
      for (const [child, block] of childrenOf(body)) if (child === BLOCK) this.readBlock(block);
    } else if (!PASSED_OVER.includes(id)) throw new Error(`Element ${id.toString(16)} is out of place`);
  }

  private readHeader(body: Buffer): void {
    const type = String(new Map(childrenOf(body)).get(0x4282));
    if (type !== 'matroska' && type !== 'webm') throw new Error(`"${type}" is no Matroska`);
    this.hasBegun = true;
  }

  private readTrack(entry: Buffer): void {
    const fields = new Map(childrenOf(entry));
    const codec = String(fields.get(0x86));
    this.tracks.set(numberIn(fields.get(0xd7)), {
      codec,
      isVideo: codec.startsWith('V_'),
      gap: 0,
      blocks: 0,
    });
  }

  private readBlock(body: Buffer): void {
    const number = (body[0] ?? 0) & 0x7f;
    const track = this.tracks.get(number);
    if (!track) throw new Error(`There is no track ${number}`);
    if (this.cluster === undefined) throw new Error('A block stands before its cluster has a time');
    const time = this.cluster + body.readInt16BE(1);
    if (track.time !== undefined && time < track.time) {
      throw new Error(`Track ${number} goes back from ${track.time} to ${time} ms`);
    }
    track.gap = Math.max(track.gap, time - (track.time ?? time));
    track.time = time;
    track.blocks++;
  }
}
