/** Runs `broadcast-worker.ts` in a page of the program, for tests and benchmarks of broadcasts. */
import type { JSHandle, Page } from 'playwright-core';
import { build } from 'vite';
import type { EncoderReport } from '../src/page/live/live-stream/worker-encoder';
import type { Job } from './broadcast-worker';

export interface SentBroadcast {
  reports: EncoderReport[];
  /** What the server said to each piece. */
  answers: { ok: boolean }[];
}

/** Starts the worker, which waits for a job. */
export async function broadcastWorker(page: Page): Promise<JSHandle<Worker>> {
  const lib = { entry: 'dev/broadcast-worker.ts', formats: ['iife' as const], name: 'broadcast' };
  const [bundle] = [
    await build({ configFile: false, logLevel: 'warn', build: { write: false, lib } }),
  ].flat();
  if (!bundle || !('output' in bundle)) throw new Error('Nothing was built');
  return page.evaluateHandle(
    (script) => new Worker(URL.createObjectURL(new Blob([script]))),
    bundle.output[0].code,
  );
}

/** Completes when the broadcast is over. */
export const sendBroadcast = (worker: JSHandle<Worker>, job: Job): Promise<SentBroadcast> =>
  worker.evaluate((worker, job) => {
    worker.postMessage(job);
    return new Promise((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message));
    });
  }, job);
