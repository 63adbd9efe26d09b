/** Work that is too much for the page's thread: a worker for one job, which leaves nothing behind, however it ends. */
import { messageOf } from '../../../shared/message-of';

type Answer<Result> = { result: Result } | { failure: string };

/** In the page: gives a fresh worker its job, and ends it when that is done or the signal says so. */
export async function runJob<Result>(worker: Worker, job: unknown, signal: AbortSignal): Promise<Result> {
  try {
    signal.throwIfAborted();
    const answer = await new Promise<Answer<Result>>((resolve, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason));
      worker.addEventListener('message', ({ data }) => resolve(data));
      worker.addEventListener('error', ({ message }) =>
        reject(new Error(message || 'The worker did not start')),
      );
      worker.postMessage(job);
    });
    if ('failure' in answer) throw new Error(answer.failure);
    return answer.result;
  } finally {
    worker.terminate();
  }
}

/** In the worker: does the job. */
export function answerJob<Job, Result>(work: (job: Job) => Promise<Result>): void {
  addEventListener('message', async ({ data }: MessageEvent<Job>) => {
    const answer: Answer<Result> = await work(data).then(
      (result) => ({ result }),
      (failure) => ({ failure: messageOf(failure) }),
    );
    postMessage(answer);
  });
}
