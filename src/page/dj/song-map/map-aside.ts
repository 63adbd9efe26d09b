/** Makes the map of a track's file while the page goes on. */
import { runJob } from '../analysis/one-job-worker';
import type { MapJob, NewMap } from './map-track';

/** In milliseconds. Slow lines need a while, but a file that never ends must not hold up the next one. */
const LONGEST_JOB = 120_000;

/** Completes when the worker runs; with null where none can be had. */
async function startWorker(): Promise<Worker | null> {
  try {
    const worker = new Worker(new URL('./map-worker.ts', import.meta.url), { type: 'module' });
    return await new Promise((resolve) => {
      worker.onmessage = () => resolve(worker);
      worker.onerror = () => resolve(null);
    });
  } catch {
    return null;
  }
}

export async function mapAside(job: MapJob, signal: AbortSignal): Promise<NewMap> {
  const worker = await startWorker();
  if (worker) return runJob(worker, job, AbortSignal.any([signal, AbortSignal.timeout(LONGEST_JOB)]));
  const { mapTrack } = await import('./map-track');
  return mapTrack(job);
}
