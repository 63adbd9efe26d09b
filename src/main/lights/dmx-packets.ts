/** DMX universes as packets of Art-Net and of sACN (ANSI E1.31), and the search for Art-Net nodes. */
import type { ArtNetNode } from '../../shared/records';

export const ARTNET_PORT = 6454;
export const SACN_PORT = 5568;

const CHANNELS = 512;
const ARTNET_ID = Buffer.from('Art-Net\0');
const ARTNET_VERSION = 14;
/** Art-Net's codes for a universe, for "who is there?" and for the answer to it. */
const OP_DMX = 0x5000;
const OP_POLL = 0x2000;
const OP_POLL_REPLY = 0x2100;

function artnetHeader(code: number, length: number): Buffer {
  const packet = Buffer.alloc(length);
  ARTNET_ID.copy(packet);
  packet.writeUInt16LE(code, 8);
  packet.writeUInt16BE(ARTNET_VERSION, 10);
  return packet;
}

export function artnetPacket(universe: number, data: Uint8Array, sequence: number): Buffer {
  const values = data.subarray(0, CHANNELS);
  // Art-Net knows only even lengths.
  const length = values.length + (values.length % 2);
  const packet = artnetHeader(OP_DMX, 18 + length);
  packet[12] = sequence;
  packet.writeUInt16LE(universe & 0x7fff, 14);
  packet.writeUInt16BE(length, 16);
  packet.set(values, 18);
  return packet;
}

export const artnetPoll = (): Buffer => artnetHeader(OP_POLL, 14);

/** The node that has answered a poll, or null if the packet is something else. */
export function readPollReply(packet: Buffer, sender: string): ArtNetNode | null {
  const isReply =
    packet.length >= 44 &&
    packet.subarray(0, 7).equals(ARTNET_ID.subarray(0, 7)) &&
    packet.readUInt16LE(8) === OP_POLL_REPLY;
  if (!isReply) return null;
  const text = (from: number, to: number) => packet.toString('latin1', from, to).split('\0', 1)[0]?.trim();
  const address = packet.subarray(10, 14).join('.');
  return {
    ip: address === '0.0.0.0' ? sender : address,
    name: text(44, 108) || text(26, 44) || 'Art-Net',
  };
}

const SACN_ID = Buffer.from('ASC-E1.17\0\0\0');
/** By this, receivers tell this program from other senders. */
const SENDER_ID = Buffer.from('KavoronLicht\0\0\0\x01');
const SENDER_NAME = 'Kavoron Lichtshow';
const PRIORITY = 100;

export function sacnPacket(universe: number, data: Uint8Array, sequence: number): Buffer {
  const values = data.subarray(0, CHANNELS);
  const packet = Buffer.alloc(126 + values.length);
  /** Each layer begins with the length from there to the packet's end. */
  const startLayer = (offset: number) => packet.writeUInt16BE(0x7000 | (packet.length - offset), offset);

  packet.writeUInt16BE(0x10, 0);
  SACN_ID.copy(packet, 4);
  startLayer(16);
  packet.writeUInt32BE(4, 18);
  SENDER_ID.copy(packet, 22);

  startLayer(38);
  packet.writeUInt32BE(2, 40);
  packet.write(SENDER_NAME, 44);
  packet[108] = PRIORITY;
  packet[111] = sequence;
  packet.writeUInt16BE(universe, 113);

  startLayer(115);
  packet[117] = 2;
  packet[118] = 0xa1;
  packet.writeUInt16BE(1, 121);
  packet.writeUInt16BE(values.length + 1, 123);
  packet.set(values, 126);
  return packet;
}

export const sacnMulticast = (universe: number): string =>
  `239.255.${(universe >> 8) & 0xff}.${universe & 0xff}`;
