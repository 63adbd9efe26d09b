/** Finds where an address leads in the end: a download may lie elsewhere, but no step on the way may be unsafe. */
import { net } from 'electron';

/** Fails at the first redirect to an address that `isSafe` refuses, and when the signal ends the search. */
export function followRedirects(
  address: string,
  isSafe: (address: string) => boolean,
  signal: AbortSignal,
): Promise<string> {
  return new Promise((resolve, reject) => {
    let reached = address;
    const request = net.request({ url: address, redirect: 'manual' });
    request.on('redirect', (_status, _method, next) => {
      if (isSafe(next)) {
        reached = next;
        request.followRedirect();
      } else {
        reject(new Error('keine sichere Adresse'));
        request.abort();
      }
    });
    request.on('response', () => {
      resolve(reached);
      request.abort();
    });
    request.on('error', reject);
    signal.addEventListener('abort', () => {
      reject(signal.reason);
      request.abort();
    });
    request.end();
  });
}
