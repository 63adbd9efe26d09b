import { createSocket, type Socket } from 'node:dgram';
import { once } from 'node:events';
import { expect, it, onTestFinished, vi } from 'vitest';
import { findGoveeLamps } from './govee-search';
import { sendToLamp } from './lamp-datagrams';
import { findArtNetNodes } from './node-search';

vi.mock('node:dgram', { spy: true });

/** An address of its own keeps tests apart that run at the same time; only Linux has so many of them. */
const { pid, platform } = process;
const HOST = platform === 'linux' ? `127.${1 + (pid >> 16)}.${(pid >> 8) & 255}.${pid & 255}` : '127.0.0.1';

function openSocket() {
  const socket = createSocket({ type: 'udp4', reuseAddr: true });
  onTestFinished(() => void socket.close());
  return socket;
}

it('reaches lamps alone, with texts and bytes', async () => {
  const heard: Record<number, string> = {};
  for (const port of [4001, 4003, 21_324]) {
    const socket = openSocket().bind(port, HOST);
    socket.on('message', (data) => {
      heard[port] = data.toString();
    });
    await once(socket, 'listening');
  }
  sendToLamp({ host: HOST, port: 4001, data: 'x' });
  sendToLamp({ host: '', port: 4003, data: 'x' });
  sendToLamp({ host: HOST, port: 4003, data: '' });
  sendToLamp({ host: HOST, port: 4003, data: 'Tür' });
  sendToLamp({ host: HOST, port: 21_324, data: Uint8Array.of(50, 50) });
  await expect.poll(() => heard).toEqual({ 4003: 'Tür', 21324: '22' });
});

/**
 * The sockets of the searches that have just begun. Answers are handed to them here: sent to their ports, some would reach
 * another run of the tests, or get lost on a busy machine.
 */
const openedLast = (count: number): Socket[] =>
  vi
    .mocked(createSocket)
    .mock.results.slice(-count)
    .map(({ value }) => value);

it("finds Govee's lamps, each once", async () => {
  const lamp = openSocket().bind(4001, () => lamp.addMembership('239.255.255.250', '127.0.0.1'));
  await once(lamp, 'listening');
  // Two quick clicks.
  const searches = Promise.all([findGoveeLamps(), findGoveeLamps()]);
  const [search] = openedLast(1);
  lamp.on('message', (request, { port }) => {
    expect(JSON.parse(request.toString())).toEqual({
      msg: { cmd: 'scan', data: { account_topic: 'reserve' } },
    });
    // Lamps answer there, whoever asks.
    expect(port).toBe(4002);
    const answer = (reply: string) => search?.emit('message', Buffer.from(reply), { address: '127.0.0.1' });
    const scan = (data: object) => answer(JSON.stringify({ msg: { cmd: 'scan', data } }));
    answer('{');
    answer('{"msg":{"cmd":"devStatus","data":{}}}');
    scan({ ip: '10.0.0.7', sku: 'H6199' });
    scan({ device: 'AB:CD', sku: 3 });
    scan({ ip: '10.0.0.7', sku: 'H6199', device: 'EF' });
  });
  const found = [
    { ip: '10.0.0.7', sku: 'H6199', id: 'EF' },
    { ip: '127.0.0.1', sku: '', id: 'AB:CD' },
  ];
  // The developer's own lamps answer too.
  const ours = (lamps: typeof found) => lamps.filter(({ ip }) => found.some((lamp) => lamp.ip === ip));
  expect((await searches).map(ours)).toEqual([found, found]);
});

it('of a flood of answers the searches keep some hundred', async () => {
  const searches = Promise.all([findGoveeLamps(), findArtNetNodes()]);
  const [lamps, nodes] = openedLast(2);
  for (let index = 0; index < 1000; index++) {
    const address = [10, 0, index >> 8, index & 255];
    const scan = { msg: { cmd: 'scan', data: { ip: address.join('.') } } };
    lamps?.emit('message', Buffer.from(JSON.stringify(scan)), { address: '127.0.0.1' });
    const node = Buffer.alloc(239);
    node.write('Art-Net\0\0\x21', 'latin1');
    node.set(address, 10);
    nodes?.emit('message', node, { address: '127.0.0.1' });
  }
  expect((await searches).map(({ length }) => length)).toEqual([500, 500]);
});
