/** Runs `broadcast-worker.ts` in a page of the program, for tests and benchmarks of broadcasts. */
import type { JSHandle, Page } from 'playwright-core';
import { build } from 'vite';
import type { EncoderReport } from '../../src/page/live/live-stream/worker-encoder';
import type { Job } from './broadcast-worker';

export interface SentBroadcast {
  reports: EncoderReport[];
  /** What the server said to each piece. */
  answers: { ok: boolean }[];
}

/** Starts the worker, which waits for a job. */
export async function broadcastWorker(page: Page): Promise<JSHandle<Worker>> {
  const lib = { entry: 'dev/stand-ins/broadcast-worker.ts', formats: ['iife' as const], name: 'broadcast' };
  const [bundle] = [
    await build({ configFile: false, logLevel: 'warn', build: { write: false, lib } }),
  ].flat();
  if (!bundle || !('output' in bundle)) throw new Error('Nothing was built');
  return page.evaluateHandle(
    (script) => new Worker(URL.createObjectURL(new Blob([script]))),
    bundle.output[0].code,
  );
}

/** Broadcasts a moving picture and a tone, and completes when that is over. */
export const sendBroadcast = (worker: JSHandle<Worker>, job: Job): Promise<SentBroadcast> =>
  worker.evaluate(async (worker, job) => {
    const mixer = new AudioContext();
    const tone = new OscillatorNode(mixer);
    const output = mixer.createMediaStreamDestination();
    tone.connect(output);
    tone.start();
    const [track] = output.stream.getAudioTracks();
    if (!track) throw new Error('The mixer has no sound');
    // As in the On Air Manager, the sound has run for a while: at first it stumbles.
    while (mixer.currentTime < 1) await new Promise((resolve) => setTimeout(resolve, 50));
    const { readable: audio } = new MediaStreamTrackProcessor({ track });
    worker.postMessage({ ...job, audio, rate: mixer.sampleRate }, [audio]);
    try {
      return await new Promise<SentBroadcast>((resolve, reject) => {
        worker.onmessage = ({ data }) => resolve(data);
        worker.onerror = ({ message }) => reject(new Error(message));
      });
    } finally {
      await mixer.close();
    }
  }, job);
