/** What it costs to encode a broadcast, against the browser's own recorder with the same pictures. */
import type { JSHandle, Page } from 'playwright-core';
import { startProgram } from '../program';
import { Client } from '../server/client';
import { programBroadcast } from '../server/live/ingest';
import { type PracticeServer, startPracticeServer } from '../server/server';
import { broadcastWorker, sendBroadcast } from '../stand-ins/broadcast';
import type { FilmJob } from '../stand-ins/broadcast-worker';
import { benchLongBroadcast } from './long-broadcast';
import { type BenchRow, median } from './row';

const ROUNDS = 3;
const SECONDS = 10;
/** So many pictures may be missing in a row. */
const LONGEST_GAP = 3;
const PICTURE = 1000 / 30;

const bitrate = 5_000_000;
const vcfg: VideoEncoderConfig = {
  codec: 'avc1.42e02a',
  width: 1280,
  height: 720,
  framerate: 30,
  bitrate,
  bitrateMode: 'constant',
  latencyMode: 'quality',
  avc: { format: 'avc' },
};

/** The seconds of processor time that the page's process takes meanwhile, its workers' included. */
async function workOf(page: Page, run: () => Promise<unknown>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'ProcessTime')?.value ?? Number.NaN;
  };
  const before = await read();
  await run();
  const after = await read();
  await session.detach();
  return after - before;
}

/** Answers the longest time between two pictures. */
async function broadcast(server: PracticeServer, worker: JSHandle<Worker>): Promise<number> {
  const account = server.world.account('lena');
  if (!account) throw new Error('Lena is missing');
  const client = Client.as(server, 'lena');
  const { sid } = await client.post('/api/onair/start', { quality: '720' });
  await sendBroadcast(worker, {
    vcfg,
    vcodec: 'V_MPEG4/ISO/AVC',
    pieces: SECONDS,
    token: server.world.signIn(account),
    address: `${server.address}/api/onair/ingest?sid=${sid}&seq=`,
  });
  const gap = programBroadcast(account)?.stream.video?.gap;
  await client.post('/api/onair/stop');
  return gap ?? Number.POSITIVE_INFINITY;
}

const record = (worker: JSHandle<Worker>): Promise<void> =>
  worker.evaluate(
    async (worker, [vcfg, seconds]) => {
      const track = new MediaStreamTrackGenerator({ kind: 'video' });
      const sound = new AudioContext();
      const tone = new OscillatorNode(sound);
      const output = sound.createMediaStreamDestination();
      tone.connect(output);
      tone.start();
      const recorder = new MediaRecorder(new MediaStream([track, ...output.stream.getAudioTracks()]), {
        mimeType: 'video/webm;codecs=h264,opus',
        videoBitsPerSecond: vcfg.bitrate ?? 0,
        audioBitsPerSecond: 320_000,
      });
      recorder.start(1000);
      const job: FilmJob = { vcfg, seconds, out: track.writable };
      worker.postMessage(job, [track.writable]);
      await new Promise((resolve) => {
        worker.onmessage = resolve;
      });
      if (recorder.state !== 'inactive') recorder.stop();
      await sound.close();
    },
    [vcfg, SECONDS] as const,
  );

export async function benchBroadcast(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    const worker = await broadcastWorker(page);
    const gaps: number[] = [];
    const works: { own: number; recorder: number }[] = [];
    for (let round = 0; round <= ROUNDS; round++) {
      const own = await workOf(page, async () => gaps.push(await broadcast(server, worker)));
      const recorder = await workOf(page, () => record(worker));
      // The first round also loads the encoders.
      if (round > 0) works.push({ own, recorder });
    }
    const texts = works.map(({ own, recorder }) => `${own.toFixed(2)} (${recorder.toFixed(2)})`);
    console.log(
      `Processor seconds in ${SECONDS}: ${texts.join(', ')}, in brackets the recorder's; longest gaps: ${gaps} ms`,
    );
    return [
      {
        name: 'encoding a broadcast, against a bare recorder',
        ratio: median(works.map(({ own, recorder }) => recorder / own)),
        limit: 1 / 1.3,
      },
      {
        name: 'pictures that may be missing in a row, against those that are',
        ratio: (LONGEST_GAP + 1) / (median(gaps) / PICTURE),
        limit: 1,
      },
      await benchLongBroadcast(),
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
