/** The stream of a broadcast, as the browser's encoders make it and the server gets it. */
import { build } from 'vite';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { studioBroadcast } from '../dev/server/live/ingest';
import type { EncoderReport } from '../src/page/live/live-stream/worker-encoder';
import type { Job } from './broadcast-worker';
import { type Launched, launch } from './launch';

let program: Launched;
let script: string;

beforeAll(async () => {
  const lib = { entry: 'test/broadcast-worker.ts', formats: ['iife' as const], name: 'broadcast' };
  const [bundle] = [
    await build({ configFile: false, logLevel: 'warn', build: { write: false, lib } }),
  ].flat();
  if (!bundle || !('output' in bundle)) throw new Error('Nothing was built');
  script = bundle.output[0].code;
  program = await launch({}, afterAll);
});

interface Result {
  reports: EncoderReport[];
  answers: { ok: boolean }[];
}

const SECONDS = 7;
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
  const { server } = program;
  const lena = server.world.account('lena');
  if (!lena) throw new Error('Lena is missing');
  const client = Client.as(server, 'lena');
  const { sid } = await client.post('/api/onair/start', { title: 'Probe', quality: '720' });
  const address = `${server.address}/api/onair/ingest?sid=${sid}&seq=`;
  const job: Job = { ...codec, seconds: SECONDS, address, token: server.world.signIn(lena) };
  const main = await program.page('main');
  const { answers, reports } = await main.evaluate(
    ([code, data]): Promise<Result> => {
      const worker = new Worker(URL.createObjectURL(new Blob([code])));
      worker.postMessage(data);
      return new Promise((resolve, reject) => {
        worker.onmessage = (event) => resolve(event.data);
        worker.onerror = (event) => reject(new Error(event.message));
      });
    },
    [script, job] as const,
  );

  expect(answers.filter(({ ok }) => !ok)).toEqual([]);
  expect(reports.filter(({ t }) => t === 'encwarn')).toHaveLength(codec.failsAt ? 1 : 0);
  expect(reports.filter(({ t }) => t === 'encerr')).toEqual([]);
  const broadcast = studioBroadcast(lena);
  const [video, audio] = broadcast?.stream.tracks.values() ?? [];
  expect([video?.codec, audio?.codec]).toEqual([codec.vcodec, 'A_OPUS']);
  // The last second isn't handed on any more.
  expect(video?.time).toBeGreaterThan((SECONDS - 3) * 1000);
  expect(Math.abs((video?.time ?? 0) - (audio?.time ?? 0))).toBeLessThan(1000);
  expect(broadcast?.warnings).toEqual([]);

  await expect.poll(() => client.post('/api/onair/meta')).toMatchObject({ ready: true });
  const playlist = await client.request(`/api/onair/studio/${lena.id}/live.m3u8`);
  const [, date = ''] = /DATE-TIME:(.*)/.exec(await playlist.text()) ?? [];
  expect(Math.abs(Date.now() - SECONDS * 1000 - Date.parse(date))).toBeLessThan(6000);
  expect((await client.request(`/api/onair/studio/${lena.id}/1.m4s`)).ok).toBe(true);
  await client.post('/api/onair/stop', { sid });
  expect(await client.post('/api/onair/meta')).toMatchObject({ ok: false, ended: true });
});
