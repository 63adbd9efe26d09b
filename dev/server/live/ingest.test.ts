import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { MkvLive } from '../../../src/page/live/live-stream/matroska-writer';
import { Client } from '../client';
import { type PracticeServer, startPracticeServer } from '../server';
import { fromProgram, programBroadcast } from './ingest';

let server: PracticeServer;
let lena: Client;
let sid: string;

beforeAll(async () => {
  server = await startPracticeServer({ accounts: ['lena'] });
  lena = Client.as(server, 'lena');
});
afterAll(() => server.stop());
beforeEach(async () => {
  ({ sid } = await lena.post('/api/onair/start', { title: 'Probe', quality: '720' }));
});

/** A second of pictures each. */
function pieces(count: number): Uint8Array<ArrayBuffer>[] {
  const found = Array.from({ length: count }, (): number[] => []);
  let second = 0;
  const out = (bytes: Uint8Array) => found[second]?.push(...bytes);
  const writer = new MkvLive({ vcodec: 'V_VP8', W: 640, H: 360, rate: 0, ch: 2, out });
  for (; second < count; second++)
    for (let ms = 0; ms < 1000; ms += 40)
      writer.video(new Uint8Array(50), ms === 0, (second * 1000 + ms) * 1000);
  return found.map((bytes) => Uint8Array.from(bytes));
}

async function send(seq: number, body: Uint8Array<ArrayBuffer> | undefined) {
  const address = `/api/onair/ingest?sid=${sid}&seq=${seq}`;
  return (await lena.request(address, { method: 'POST', body: body ?? null })).json();
}

const broadcast = () => {
  const account = server.world.account('lena');
  return account && programBroadcast(account);
};
const blocks = () => broadcast()?.stream.video?.blocks;

it('joins pieces by their numbers, however they come, and goes on behind one that is lost', async () => {
  const [a, b, c, d, e] = pieces(5);
  await send(1, b);
  expect(blocks()).toBeUndefined();
  await send(0, a);
  await send(0, a);
  expect(blocks()).toBe(50);
  await send(3, d);
  expect(blocks()).toBe(50);
  const clock = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 13_000);
  expect(await send(4, e)).toMatchObject({ ok: true });
  clock.mockRestore();
  expect([blocks(), broadcast()?.lost]).toEqual([100, 1]);
  // It comes after all, too late.
  await send(2, c);
  expect(blocks()).toBe(100);
  await lena.post('/api/onair/stop');
  const { vods } = await lena.get(`/api/onair/vods/${server.world.account('lena')?.id}`);
  expect(vods[0]).toMatchObject({ title: 'Probe', duration: 5 });
});

it('ends a broadcast that no player could show, and says why', async () => {
  const [first, second] = pieces(2);
  expect(await send(0, second)).toMatchObject({ ok: false, ended: true, error: /header/ });
  expect(await send(1, first)).toMatchObject({ ended: true });
  expect(await lena.post('/api/onair/meta')).toMatchObject({ ok: false, ended: true });
});

it('keeps one broadcast for each account, and what it says of its songs', async () => {
  const other = sid;
  ({ sid } = await lena.post('/api/onair/start', { title: 'Anderes Gerät', quality: '1080' }));
  // The first one's end comes late.
  await lena.post('/api/onair/stop', { sid: other });
  expect(broadcast()).toMatchObject({ title: 'Anderes Gerät' });
  await lena.post('/api/onair/meta', { track: 'A - B.mp3', playing: true, position_ms: 1000 });
  const account = server.world.account('lena');
  expect(account && fromProgram(account).reports).toMatchObject([{ track: 'A - B.mp3', position_ms: 1000 }]);
  await lena.post('/api/onair/stop');
  expect(broadcast()).toBeUndefined();
});
