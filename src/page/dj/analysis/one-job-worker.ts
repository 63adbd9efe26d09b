/** Work that is too much for the page's thread: a worker for one job, which leaves nothing behind, however it ends. */
import { messageOf } from '../../../shared/message-of';

type Answer<Result> = { result: Result } | { failure: string };

/** In the page: gives the job to a fresh worker. What is handed over is no longer usable here. */
export async function runJob<Result>(
  worker: Worker,
  job: unknown,
  { handOver = [], signal }: { handOver?: Transferable[]; signal?: AbortSignal } = {},
): Promise<Result> {
  try {
    const answer = await new Promise<Answer<Result>>((resolve, reject) => {
      signal?.throwIfAborted();
      signal?.addEventListener('abort', () => reject(signal.reason));
      worker.addEventListener('message', ({ data }) => resolve(data));
      worker.addEventListener('error', ({ message }) =>
        reject(new Error(message || 'The worker did not start')),
      );
      worker.postMessage(job, handOver);
    });
    if ('failure' in answer) throw new Error(answer.failure);
    return answer.result;
  } finally {
    worker.terminate();
  }
}

/** In the worker: does the job. The memory of samples goes to the page without being copied. */
export function answerJob<Job, Result>(work: (job: Job) => Result | Promise<Result>): void {
  addEventListener('message', async ({ data }: MessageEvent<Job>) => {
    try {
      const result = await work(data);
      const transfer = result instanceof Float32Array ? [result.buffer] : [];
      postMessage({ result } satisfies Answer<Result>, { transfer });
    } catch (failure) {
      postMessage({ failure: messageOf(failure) } satisfies Answer<Result>);
    }
  });
}
