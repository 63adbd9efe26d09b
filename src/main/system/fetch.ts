/** How the main process asks servers. */
import { net } from 'electron';

/**
 * As `net.fetch`, which leaves a request running when its reply's body is cancelled. Chromium has only six connections for a
 * host, so music and covers would soon wait for ever. Here cancelling ends the request: do it with every body that isn't
 * read to its end.
 */
export async function netFetch(address: string, init: RequestInit = {}): Promise<Response> {
  // `net.fetch` would read files too, also those on a stranger's computer, and some addresses come from strangers.
  if (!/^https?:/i.test(address)) throw new TypeError('Not an address of the web');
  const { signal } = init;
  signal?.throwIfAborted();
  const end = new AbortController();
  // Not `AbortSignal.any`: what it makes of a time limit can be tidied away before the time has come.
  signal?.addEventListener('abort', () => end.abort(signal.reason), { once: true });
  const response = await net.fetch(address, { ...init, signal: end.signal });
  const reader = response.body?.getReader();
  if (!reader) return response;
  const body = new ReadableStream<Uint8Array>({
    async pull(controller) {
      const { done, value } = await reader.read();
      if (done) controller.close();
      else controller.enqueue(value);
    },
    cancel: (reason) => end.abort(reason),
  });
  return new Response(body, response);
}
