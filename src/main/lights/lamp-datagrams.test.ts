import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import { findGoveeLamps } from './govee-search';
import { sendToLamp } from './lamp-datagrams';
import { findArtNetNodes } from './node-search';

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

it("finds Govee's lamps, each once", async () => {
  const lamp = openSocket();
  lamp.on('message', (request, { port }) => {
    expect(JSON.parse(request.toString())).toEqual({
      msg: { cmd: 'scan', data: { account_topic: 'reserve' } },
    });
    const answer = (reply: string) => lamp.send(reply, port, '127.0.0.1');
    const scan = (data: object) => answer(JSON.stringify({ msg: { cmd: 'scan', data } }));
    answer('{');
    answer('{"msg":{"cmd":"devStatus","data":{}}}');
    scan({ ip: '10.0.0.7', sku: 'H6199' });
    scan({ device: 'AB:CD', sku: 3 });
    scan({ ip: '10.0.0.7', sku: 'H6199', device: 'EF' });
  });
  lamp.bind(4001, () => lamp.addMembership('239.255.255.250', '127.0.0.1'));
  await once(lamp, 'listening');
  const found = [
    { ip: '10.0.0.7', sku: 'H6199', id: 'EF' },
    { ip: '127.0.0.1', sku: '', id: 'AB:CD' },
  ];
  // Two quick clicks.
  expect(await Promise.all([findGoveeLamps(), findGoveeLamps()])).toEqual([found, found]);
});

it('of a flood of answers the searches keep some hundred', async () => {
  let isOver = false;
  const searches = Promise.all([findGoveeLamps(), findArtNetNodes()]).finally(() => {
    isOver = true;
  });
  const flood = openSocket();
  for (let index = 0; !isOver; index++) {
    const address = [10, index >> 16, (index >> 8) & 255, index & 255];
    const scan = { msg: { cmd: 'scan', data: { ip: address.join('.') } } };
    flood.send(JSON.stringify(scan), 4002, '127.0.0.1');
    const node = Buffer.alloc(239);
    node.write('Art-Net\0\0\x21', 'latin1');
    node.set(address, 10);
    flood.send(node, 6454, '127.0.0.1');
    // Sent all at once, most of them would get lost.
    if (index % 50 === 0) await wait(5);
  }
  expect((await searches).map(({ length }) => length)).toEqual([500, 500]);
});
