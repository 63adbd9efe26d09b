/** Writes a server's answer to a file as it arrives; the cache and the update service download with it. */
import { createWriteStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';

/** Completes with the number of bytes written, or fails, once the file is closed; `onReceived` hears that number grow. */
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
  const output = createWriteStream(file, { flush: true });
  const closed = new Promise<void>((resolve) => output.once('close', resolve));
  try {
    await pipeline(body, counted, output);
  } finally {
    // A line that breaks at once would have the file come into being after it was cleared away.
    await closed;
  }
  return received;
}
