import { createServer } from 'node:net';
import { afterEach, expect, it, onTestFinished, test, vi } from 'vitest';
import { type Controller, describeController, startOpenRgb } from '../../../dev/stand-ins/openrgb-server';
import { closeOrgb, connectOrgb, showOrgbColors } from './openrgb-connection';
import { orgbParseController } from './openrgb-packets';

const host = '127.0.0.1';
const KEYBOARD = { name: 'Tastatur Ü', leds: 104 };

async function openServer(controllers: readonly Controller[]) {
  const server = await startOpenRgb(controllers);
  onTestFinished(() => server.close());
  return server;
}

afterEach(closeOrgb);

it('lists the controllers, and gives them colours in their direct mode', async () => {
  const { port, packets } = await openServer([KEYBOARD, { name: '', leds: 2 }]);
  showOrgbColors({ idx: 0, rgb: new Uint8Array(3) });
  expect(await connectOrgb({ host, port }, () => {})).toEqual({
    ok: true,
    devices: [
      { idx: 0, ...KEYBOARD },
      { idx: 1, name: 'RGB', leds: 2 },
    ],
  });
  expect(packets[0]).toEqual([50, 0, Buffer.from('Kavoron\0')]);
  packets.length = 0;
  // The last byte is no light's.
  showOrgbColors({ idx: 1, rgb: Uint8Array.of(1, 2, 3, 4, 5, 6, 7) });
  showOrgbColors({ idx: 1, rgb: Uint8Array.of(9, 8, 7) });
  await vi.waitFor(() => expect(packets).toHaveLength(3));
  expect(packets).toEqual([
    [1100, 1, Buffer.alloc(0)],
    [1050, 1, Buffer.of(14, 0, 0, 0, 2, 0, 1, 2, 3, 0, 4, 5, 6, 0)],
    [1050, 1, Buffer.of(10, 0, 0, 0, 1, 0, 9, 8, 7, 0)],
  ]);
});

it('tells when the connection breaks, but not when it is closed', async () => {
  const server = await openServer([KEYBOARD]);
  const onLost = vi.fn();
  await connectOrgb({ host, port: server.port }, onLost);
  await connectOrgb({ host, port: server.port }, onLost);
  closeOrgb();
  await connectOrgb({ host, port: server.port }, onLost);
  expect(onLost).not.toHaveBeenCalled();
  await server.close();
  await vi.waitFor(() => expect(onLost).toHaveBeenCalledOnce());
  expect(await connectOrgb({ host, port: server.port }, onLost)).toEqual({
    ok: false,
    devices: [],
    error: 'ECONNREFUSED',
  });
});

it('gives up on what answers nothing, too much or is closed meanwhile', async () => {
  const silent = createServer((socket) =>
    socket.on('data', () => socket.write(answer)).on('error', () => {}),
  );
  let answer = Buffer.from('HTTP/1.1 400 Bad Request\r\n\r\n');
  await new Promise<void>((resolve) => silent.listen(0, host, resolve));
  onTestFinished(() => void silent.close());
  const { port } = silent.address() as { port: number };
  const connect = () => connectOrgb({ host, port }, () => {});
  expect(await connect()).toMatchObject({ ok: false, error: 'timeout' });
  const closed = connect();
  closeOrgb();
  expect(await closed).toMatchObject({ ok: false, error: 'closed' });
  answer = Buffer.from('ORGB\0\0\0\0\0\0\0\0\0\0\0\x7f', 'latin1');
  expect(await connect()).toMatchObject({ ok: false, error: 'closed' });
});

test.each([
  ['modes', 'Direct', -8],
  ['lights', 'LED 0', -4],
])('counts the colours of a controller that claims too many %s', (_, text, distance) => {
  const data = describeController(KEYBOARD);
  data.writeUInt16LE(60_000, data.indexOf(text) + distance);
  expect(orgbParseController(data)).toEqual(KEYBOARD);
});
