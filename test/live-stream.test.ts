/** The stream of a broadcast, as the browser's encoders make it and the server gets it. */
import type { JSHandle } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { programBroadcast } from '../dev/server/live/ingest';
import type { PracticeServer } from '../dev/server/server';
import { broadcastWorker, sendBroadcast } from '../dev/stand-ins/broadcast';
import type { Job } from '../dev/stand-ins/broadcast-worker';
import { launch } from './launch';

let server: PracticeServer;
let worker: JSHandle<Worker>;

beforeAll(async () => {
  const program = await launch({}, afterAll);
  server = program.server;
  worker = await broadcastWorker(await program.page('main'));
});

const PIECES = 8;
const picture = {
  width: 1280,
  height: 720,
  framerate: 30,
  bitrate: 5_000_000,
  bitrateMode: 'constant' as const,
};

it.each<[string, Pick<Job, 'vcfg' | 'vcodec' | 'failsAt'>]>([
  [
    'H.264, whose encoder fails once',
    {
      vcfg: { ...picture, codec: 'avc1.42e02a', avc: { format: 'avc' } },
      vcodec: 'V_MPEG4/ISO/AVC',
      failsAt: 3,
    },
  ],
  ['VP9', { vcfg: { ...picture, codec: 'vp09.00.40.08', latencyMode: 'realtime' }, vcodec: 'V_VP9' }],
])('a broadcast in %s reaches its viewers', async (_, codec) => {
  const lena = server.world.account('lena');
  if (!lena) throw new Error('Lena is missing');
  const client = Client.as(server, 'lena');
  const { sid } = await client.post('/api/onair/start', { title: 'Probe', quality: '720' });
  const address = `${server.address}/api/onair/ingest?sid=${sid}&seq=`;
  const job: Job = { ...codec, pieces: PIECES, address, token: server.world.signIn(lena) };
  const { answers, reports } = await sendBroadcast(worker, job);

  expect(answers.filter(({ ok }) => !ok)).toEqual([]);
  expect(reports.filter(({ t }) => t === 'encwarn')).toHaveLength(codec.failsAt ? 1 : 0);
  expect(reports.filter(({ t }) => t === 'encerr')).toEqual([]);
  const broadcast = programBroadcast(lena);
  const [video, audio] = broadcast?.stream.tracks.values() ?? [];
  expect([video?.codec, audio?.codec]).toEqual([codec.vcodec, 'A_OPUS']);
  const { time: end = 0 } = video ?? {};
  expect(end).toBeGreaterThan((PIECES - 2) * 1000);
  // Both clocks are tied, though the browser dates the first piece of sound wrongly.
  expect(Math.abs(end - (audio?.time ?? 0))).toBeLessThan(1500);
  expect(broadcast?.warnings).toEqual([]);

  await expect.poll(() => client.post('/api/onair/meta')).toMatchObject({ ready: true });
  const playlist = await client.request(`/api/onair/studio/${lena.id}/live.m3u8`);
  expect(await playlist.text()).toMatch(/DATE-TIME:20.*Z\n#EXTINF:\d.*\n1.m4s/);
  expect((await client.request(`/api/onair/studio/${lena.id}/1.m4s`)).ok).toBe(true);
  await client.post('/api/onair/stop', { sid });
  expect(await client.post('/api/onair/meta')).toMatchObject({ ok: false, ended: true });
});
