/** Writes a server's answer to a file as it arrives; the cache and the update service download with it. */
import { createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';

/** Completes with the number of bytes written, once the file is closed; `onReceived` hears that number grow. */
export async function saveBody(
  response: Response,
  file: string,
  onReceived?: (received: number) => void,
): Promise<number> {
  const { ok, status, body } = response;
  if (!ok || !body) {
    await body?.cancel();
    throw new Error(`HTTP ${status}`);
  }
  let received = 0;
  async function* counted(pieces: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
    for await (const piece of pieces) {
      yield piece;
      received += piece.length;
      onReceived?.(received);
    }
  }
  // Whoever renames the file afterwards must find its bytes on the disk, even after a power cut.
  await pipeline(body, counted, createWriteStream(file, { flush: true }));
  return received;
}
