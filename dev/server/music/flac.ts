/** Writes FLAC files: lossless, half the size of WAV, with tags and a cover as a real library's files have. */
import { createHash } from 'node:crypto';
import { clamp } from '../../../src/shared/clamp';

/**
 * Every entry, extra names included, ends up as one NAME=value comment in the file, with the name
 * in capitals.
 */
export interface Tags {
  readonly title: string;
  readonly artist: string;
  readonly [name: string]: string;
}

/**
 * Samples per side in a frame. The header byte 0xc9 and the eight partitions in writeChannel are
 * tied to this size, so they must change with it.
 */
const BLOCK = 4096;
/** Players jump to one of these points, about a second apart. */
const BLOCKS_PER_SEEK_POINT = 10;
const RATE = 44100;

/**
 * Entry n is the remainder of byte n, highest bit first. For crc8, byte 1 is shifted seven times
 * to 0x80, then becomes 0x100 ^ 0x07, and the final mask leaves 0x07.
 */
const crcTable = (polynomial: number, bits: 8 | 16): Uint16Array =>
  Uint16Array.from({ length: 256 }, (_, byte) => {
    let crc = byte << (bits - 8);
    for (let i = 0; i < 8; i++) crc = crc & (1 << (bits - 1)) ? (crc << 1) ^ polynomial : crc << 1;
    return crc & ((1 << bits) - 1);
  });
const crc8 = crcTable(0x07, 8);
const crc16 = crcTable(0x8005, 16);

/**
 * Packs values highest bit first. Between calls fewer than 8 bits wait in pending; position is the
 * next byte to be written.
 */
class BitWriter {
  position = 0;
  private pending = 0;
  private count = 0;
  constructor(readonly bytes: Buffer) {}

  /** At most 24 bits at a time. */
  put(value: number, bits: number): void {
    // Up to 7 waiting bits and 24 new ones fit into 32. The value must be non-negative and fit its
    // width, or it would spoil the bits that wait.
    this.pending = (this.pending << bits) | value;
    this.count += bits;
    while (this.count >= 8) {
      this.count -= 8;
      this.bytes[this.position++] = this.pending >>> this.count;
    }
  }

  /** Rice coding: short for small numbers. */
  rice(value: number, parameter: number): void {
    // Folds the sign into the lowest bit: 0, -1, 1, -2 become 0, 1, 2, 3. With parameter 1, -3
    // becomes 5, which is two zeros, a one and the low bit 1: 0011.
    const folded = value < 0 ? -2 * value - 1 : 2 * value;
    let zeros = folded >>> parameter;
    const low = (1 << parameter) | (folded & ((1 << parameter) - 1));
    // Long runs of zeros go out in pieces, so that the last put never exceeds 23 bits.
    while (zeros + parameter >= 23) {
      const part = Math.min(zeros, 16);
      this.put(0, part);
      zeros -= part;
    }
    this.put(low, zeros + 1 + parameter);
  }

  /**
   * Frames end on whole bytes, and the checksum can only read bytes that have been written out.
   */
  align(): void {
    if (this.count > 0) this.put(0, 8 - this.count);
  }
}

/** Replaces the samples by what is left when each is guessed from the ones before it; answers how many those are. */
function predict(samples: Int32Array, length: number): number {
  const sums = [0, 0, 0, 0];
  let [one, two, three] = [0, 0, 0];
  let [s1, s2, s3] = [0, 0, 0];
  for (let i = 0; i < length; i++) {
    const zero = samples[i] ?? 0;
    const first = zero - one;
    const second = first - two;
    const third = second - three;
    one = zero;
    two = first;
    three = second;
    // The first three samples lack a full history, so the orders are compared without them.
    if (i < 3) continue;
    s1 += Math.abs(first);
    s2 += Math.abs(second);
    s3 += Math.abs(third);
  }
  sums[1] = s1;
  sums[2] = s2;
  sums[3] = s3;
  const order = s1 <= s2 && s1 <= s3 ? 1 : s2 <= s3 ? 2 : 3;
  // Each pass takes differences in place and starts one later: 5, 7, 10, 14 becomes 5, 2, 3, 4 and
  // then 5, 2, 1, 1. Only entries from the order onwards are then residuals.
  for (let pass = 0; pass < order; pass++) {
    let before = samples[pass] ?? 0;
    for (let i = pass + 1; i < length; i++) {
      const now = samples[i] ?? 0;
      samples[i] = now - before;
      before = now;
    }
  }
  return order;
}

function writeChannel(out: BitWriter, samples: Int32Array, length: number, bits: number): void {
  // Kept before predict overwrites them; the decoder needs the first samples as they were.
  const opening = [samples[0] ?? 0, samples[1] ?? 0, samples[2] ?? 0];
  const order = length > 3 ? predict(samples, length) : 0;
  // A full block has eight partitions of 512, each with its own parameter. A shorter last block
  // may not divide evenly, so it stays whole.
  const partitionOrder = length === BLOCK ? 3 : 0;
  out.put((8 | order) << 1, 8);
  // The mask cuts a negative number to its width: -1 in 16 bits is 0xffff.
  for (let i = 0; i < order; i++) out.put((opening[i] ?? 0) & ((1 << bits) - 1), bits);
  out.put(partitionOrder, 6);
  const size = length >> partitionOrder;
  for (let start = 0; start < length; start += size) {
    const from = start === 0 ? order : start;
    let sum = 0;
    for (let i = from; i < start + size; i++) sum += Math.abs(samples[i] ?? 0);
    const mean = sum / Math.max(1, start + size - from);
    // A mean of 100 gives log2(139), about 7.1, hence 8. The tiny addend keeps the logarithm
    // finite in silence, and 15 is ruled out because the format reserves it as an escape.
    const parameter = clamp(Math.ceil(Math.log2(mean * 1.39 + 1e-9)), 0, 14);
    out.put(parameter, 4);
    for (let i = from; i < start + size; i++) out.rice(samples[i] ?? 0, parameter);
  }
}

/** Numbers of frames are written like the code points of UTF-8. */
function writeNumber(out: BitWriter, value: number): void {
  if (value < 0x80) {
    out.put(value, 8);
    return;
  }
  // 300 becomes 0xc4 0xac. Three bytes reach up to 65535, about 101 minutes of blocks.
  if (value < 0x800) out.put(0xc0 | (value >> 6), 8);
  else {
    out.put(0xe0 | (value >> 12), 8);
    out.put(0x80 | ((value >> 6) & 63), 8);
  }
  out.put(0x80 | (value & 63), 8);
}

function block(type: number, last: boolean, ...parts: Uint8Array[]): Buffer {
  const body = Buffer.concat(parts);
  const head = Buffer.alloc(4);
  // Multiplied, not shifted, because a shift would turn negative with the top bit set. The body
  // must stay below 16 MiB, or its length would run into the type.
  head.writeUInt32BE(((last ? 0x80 : 0) | type) * 0x1000000 + body.length);
  return Buffer.concat([head, body]);
}

function sized(text: string | Uint8Array, order: 'little' | 'big'): Buffer {
  // The length counts bytes of UTF-8, not characters.
  const bytes = typeof text === 'string' ? Buffer.from(text) : text;
  const length = Buffer.alloc(4);
  if (order === 'little') length.writeUInt32LE(bytes.length);
  else length.writeUInt32BE(bytes.length);
  return Buffer.concat([length, bytes]);
}

/**
 * The last block made here carries the flag that ends the metadata, so these blocks must come
 * after all others. A cover has to be a PNG, as that type is declared.
 */
function tagBlocks(tags: Tags, cover: Uint8Array | undefined): Buffer[] {
  const lines = Object.entries(tags).map(([name, value]) =>
    sized(`${name.toUpperCase()}=${value}`, 'little'),
  );
  const count = Buffer.alloc(4);
  count.writeUInt32LE(lines.length);
  const comments = block(4, cover === undefined, sized('Kavoron', 'little'), count, ...lines);
  if (cover === undefined) return [comments];
  const frontCover = Buffer.from([0, 0, 0, 3]);
  const unknownSize = Buffer.alloc(16);
  return [
    comments,
    block(6, true, frontCover, sized('image/png', 'big'), sized('', 'big'), unknownSize, sized(cover, 'big')),
  ];
}

/** Both sides as 16-bit samples of 44.1 kHz. */
export function flacFile(left: Int16Array, right: Int16Array, tags: Tags, cover?: Uint8Array): Buffer {
  const total = left.length;
  const extra = tagBlocks(tags, cover);
  const seekPoints = Buffer.alloc(Math.ceil(total / BLOCK / BLOCKS_PER_SEEK_POINT) * 18);
  // 46 is 4 bytes of signature, 4 + 34 for the stream info and 4 for the seek table's head.
  const headLength = 46 + seekPoints.length + extra.reduce((sum, { length }) => sum + length, 0);
  // Room for the worst case; pages that stay unused cost nothing.
  const out = new BitWriter(Buffer.allocUnsafeSlow(headLength + total * 5 + 65536));
  // Frames are written first, behind a gap for the head, because the hash and the seek offsets are
  // known only at the end.
  out.position = headLength;
  const hash = createHash('md5');
  const interleaved = new Int16Array(BLOCK * 2);
  const one = new Int32Array(BLOCK);
  const two = new Int32Array(BLOCK);

  for (let start = 0; start < total; start += BLOCK) {
    const length = Math.min(BLOCK, total - start);
    let plain = 0;
    let across = 0;
    let beforeLeft = 0;
    let beforeRight = 0;
    for (let i = 0; i < length; i++) {
      const l = left[start + i] ?? 0;
      const r = right[start + i] ?? 0;
      interleaved[2 * i] = l;
      interleaved[2 * i + 1] = r;
      const stepLeft = l - beforeLeft;
      const stepRight = r - beforeRight;
      plain += Math.abs(stepLeft) + Math.abs(stepRight);
      // Estimates the cost of middle and difference from the steps: if both sides rise by 10,
      // plain grows by 20 but across only by 10.
      across += Math.abs(stepLeft + stepRight) / 2 + Math.abs(stepLeft - stepRight);
      beforeLeft = l;
      beforeRight = r;
    }
    // Four bytes per pair of samples. The format hashes little-endian samples, so this relies on
    // the machine's own byte order being that.
    hash.update(new Uint8Array(interleaved.buffer, 0, length * 4));
    // Sides that are alike are shorter as their middle and their difference.
    const together = across < plain;
    for (let i = 0; i < length; i++) {
      const l = interleaved[2 * i] ?? 0;
      const r = interleaved[2 * i + 1] ?? 0;
      // The bit lost by halving equals the lowest bit of the difference: 5 and 2 give 3 and 3, the
      // odd difference restores the sum 7, and so both sides.
      one[i] = together ? (l + r) >> 1 : l;
      two[i] = together ? l - r : r;
    }

    const frame = out.position;
    const seekPoint = start / BLOCK / BLOCKS_PER_SEEK_POINT;
    if (Number.isInteger(seekPoint)) {
      // Sample number and offset are 8-byte fields whose upper halves stay zero. Offsets count
      // from the first frame, not from the start of the file.
      seekPoints.writeUInt32BE(start, seekPoint * 18 + 4);
      seekPoints.writeUInt32BE(frame - headLength, seekPoint * 18 + 12);
      seekPoints.writeUInt16BE(length, seekPoint * 18 + 16);
    }
    out.put(0xfff8, 16);
    // The upper half gives the block size: 0xc means 4096, 7 means that the size less one follows
    // in 16 bits.
    out.put(length === BLOCK ? 0xc9 : 0x79, 8);
    out.put(together ? 0xa8 : 0x18, 8);
    writeNumber(out, start / BLOCK);
    if (length !== BLOCK) out.put(length - 1, 16);
    let check = 0;
    for (let i = frame; i < out.position; i++) check = crc8[check ^ (out.bytes[i] ?? 0)] ?? 0;
    out.put(check, 8);
    writeChannel(out, one, length, 16);
    // A difference of two 16-bit samples can reach 65535 either way and needs a 17th bit.
    writeChannel(out, two, length, together ? 17 : 16);
    out.align();
    // Covers the whole frame with its header check, so it must come after align.
    let sum = 0;
    for (let i = frame; i < out.position; i++)
      sum = ((sum << 8) & 0xffff) ^ (crc16[(sum >> 8) ^ (out.bytes[i] ?? 0)] ?? 0);
    out.put(sum, 16);
  }

  const info = Buffer.alloc(34);
  info.writeUInt16BE(BLOCK, 0);
  info.writeUInt16BE(BLOCK, 2);
  // Sample rate (20 bits), channels less one (3), bits less one (5), then 36 bits for the number of samples.
  info.writeUInt32BE(RATE * 4096 + (1 << 9) + (15 << 4), 10);
  info.writeUInt32BE(total, 14);
  hash.digest().copy(info, 18);
  Buffer.concat([Buffer.from('fLaC'), block(0, false, info), block(3, false, seekPoints), ...extra]).copy(
    out.bytes,
  );
  // A view of the larger allocation; the bytes behind it were never initialised.
  return out.bytes.subarray(0, out.position);
}
