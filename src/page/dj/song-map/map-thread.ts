/** Runs `buildMap` in a worker, so that the page goes on meanwhile. */
import type { SongMaps } from '../../facades/dj';
import { buildMap } from './build-map';

/** In milliseconds; 20 minutes of sound take a second or two. */
const LONGEST_WAIT = 60_000;

type NewMap = ReturnType<SongMaps['buildMap']>;

export interface MapJob {
  samples: Float32Array<ArrayBuffer>;
  rate: number;
  grid: Parameters<SongMaps['buildMap']>[2];
}
export type MapAnswer = { map: NewMap } | { failure: string };

function nextAnswer(worker: Worker): Promise<MapAnswer> {
  return new Promise((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data);
    worker.onerror = ({ message }) => reject(new Error(message));
    setTimeout(() => reject(new Error('Der Worker antwortet nicht')), LONGEST_WAIT);
  });
}

/** Null where none can be started. Samples that it never took would be lost, so it first says that it runs. */
async function startWorker(): Promise<Worker | null> {
  let worker: Worker | undefined;
  try {
    worker = new Worker(new URL('./map-worker.ts', import.meta.url), { type: 'module' });
    await nextAnswer(worker);
    return worker;
  } catch {
    worker?.terminate();
    return null;
  }
}

/** Takes over the samples' memory. The worker ends with its job, and what it held goes with it. */
export async function buildAside({ samples, rate, grid }: MapJob): Promise<NewMap> {
  const worker = await startWorker();
  if (!worker) return buildMap(samples, rate, grid);
  try {
    const coming = nextAnswer(worker);
    worker.postMessage({ samples, rate, grid } satisfies MapJob, [samples.buffer]);
    const answer = await coming;
    if ('failure' in answer) throw new Error(answer.failure);
    return answer.map;
  } finally {
    worker.terminate();
  }
}
