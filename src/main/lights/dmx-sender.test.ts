import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { afterEach, beforeEach, describe, expect, it, test } from 'vitest';
import {
  ARTNET_PORT,
  artnetPacket,
  readPollReply,
  SACN_PORT,
  sacnMulticast,
  sacnPacket,
} from './dmx-packets';
import { closeSender, sendUniverse } from './dmx-sender';

const hex = (text: string) => Buffer.from(text.replaceAll(' ', ''), 'hex');
const values = Uint8Array.from({ length: 512 }, (_, index) => index % 251);

describe('Art-Net', () => {
  it('writes the header that nodes expect, then the values', () => {
    const packet = artnetPacket(0x0123, values, 7);
    expect(packet.subarray(0, 18)).toEqual(hex('4172742d4e657400 0050 000e 07 00 2301 0200'));
    expect(packet.subarray(18)).toEqual(Buffer.from(values));
  });

  it('fills up odd lengths', () => {
    const packet = artnetPacket(0, new Uint8Array(511).fill(9), 1);
    expect([packet.length, packet[16], packet[17], packet[528], packet[529]]).toEqual([530, 2, 0, 9, 0]);
  });

  test.each([
    ['10.0.0.5', 'Bühne links', 'Node', { ip: '10.0.0.5', name: 'Bühne links' }],
    ['0.0.0.0', '', 'Node', { ip: '192.168.1.9', name: 'Node' }],
    ['10.0.0.5', '', '', { ip: '10.0.0.5', name: 'Art-Net' }],
  ])('reads the reply of a node at %s that is called "%s" or "%s"', (address, long, short, node) => {
    const reply = Buffer.alloc(239);
    reply.write('Art-Net\0\0\x21', 'latin1');
    reply.set(address.split('.').map(Number), 10);
    reply.write(short, 26, 'latin1');
    reply.write(long, 44, 'latin1');
    expect(readPollReply(reply, '192.168.1.9')).toEqual(node);
  });

  it('takes only replies for nodes', () => {
    expect(readPollReply(artnetPacket(0, values, 1), '10.0.0.5')).toBeNull();
    expect(readPollReply(Buffer.from('Art-Net'), '10.0.0.5')).toBeNull();
  });
});

it('writes the three layers of sACN', () => {
  const packet = sacnPacket(300, values, 255);
  expect(packet.subarray(0, 44)).toEqual(
    hex(`0010 0000 4153432d45312e3137000000 726e 00000004 4b61766f726f6e4c6963687400000001 7258 00000002`),
  );
  expect(packet.toString('latin1', 44, 108)).toBe('Kavoron Lichtshow'.padEnd(64, '\0'));
  expect(packet.subarray(108, 126)).toEqual(hex('64 0000 ff 00 012c 720b 02 a1 0000 0001 0201 00'));
  expect(packet.subarray(126)).toEqual(Buffer.from(values));
  expect(sacnMulticast(300)).toBe('239.255.1.44');
});

describe('the sender', () => {
  // An address of its own keeps tests apart that run at the same time; only Linux has so many of them.
  const { pid, platform } = process;
  const host = platform === 'linux' ? `127.${1 + (pid >> 16)}.${(pid >> 8) & 255}.${pid & 255}` : '127.0.0.1';
  let socket: ReturnType<typeof createSocket>;
  const next = async () => ((await once(socket, 'message')) as [Buffer])[0];

  beforeEach(() => {
    socket = createSocket({ type: 'udp4', reuseAddr: true });
  });
  afterEach(() => {
    socket.close();
    closeSender();
  });

  it.each([
    ['artnet', ARTNET_PORT, 40_000, 12, [0xff, 0x7f]],
    ['sacn', SACN_PORT, 0, 111, [0, 1]],
  ] as const)(
    'sends %s, also after it was closed, and numbers the packets',
    async (proto, port, universe, at, sent) => {
      socket.bind(port, host);
      await once(socket, 'listening');
      const message = { proto, host: ` ${host} `, universe, data: values };
      sendUniverse(message);
      // What is sent last darkens the lamps, and has to leave all the same.
      closeSender();
      const first = await next();
      sendUniverse(message);
      const second = await next();
      expect(first.subarray(-512)).toEqual(Buffer.from(values));
      expect([...first.subarray(at + 2, at + 4)]).toEqual(sent);
      expect(second[at]).toBe((first[at] ?? 0) + 1);
    },
  );
});
