/** Makes samples of a track's file, with the heavy work away from the page's thread. */
import { runJob } from './one-job-worker';

/** In milliseconds. Slow lines need a while; a file that never ends must not hold up the next one. */
const LONGEST_WAIT = 120_000;
/** An hour of a compressed song fits in, 20 minutes of one without loss too. */
const MOST_BYTES = 300_000_000;

export interface DecodingJob {
  /** The file's bytes, in order. */
  pieces: Uint8Array<ArrayBuffer>[];
  rate: number;
}

async function download(address: string, signal: AbortSignal): Promise<DecodingJob['pieces']> {
  const response = await fetch(address, { signal });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  const reader = response.body?.getReader();
  const pieces: DecodingJob['pieces'] = [];
  let size = 0;
  for (let read = await reader?.read(); read?.value; read = await reader?.read()) {
    size += read.value.length;
    if (size > MOST_BYTES) throw new Error('The file is too large');
    pieces.push(read.value);
  }
  return pieces;
}

/**
 * Completes with the track in mono at the given sample rate, from the moment at which a player shows 0. Fails when the
 * file can't be had or read, takes too long, or is too large.
 */
export async function decodeTrack(
  address: string,
  rate: number,
  signal?: AbortSignal,
): Promise<Float32Array<ArrayBuffer>> {
  const timeout = AbortSignal.timeout(LONGEST_WAIT);
  const end = signal ? AbortSignal.any([signal, timeout]) : timeout;
  const pieces = await download(address, end);
  const job: DecodingJob = { pieces, rate };
  const worker = new Worker(new URL('./decoding-worker.ts', import.meta.url), { type: 'module' });
  return runJob(worker, job, { handOver: pieces.map((piece) => piece.buffer), signal: end });
}
