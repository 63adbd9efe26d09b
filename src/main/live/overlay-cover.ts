/**
 * The current song's cover, fetched once for all overlays. Its real address holds the user's sign-in token, so they know it
 * only by a digest.
 */
import { createHash } from 'node:crypto';

interface Cover {
  type: string;
  bytes: Buffer;
}

const TIME_LIMIT = 10_000;

export const coverKey = (address: string): string =>
  createHash('md5').update(address).digest('hex').slice(0, 10);

async function load(address: string, fetch: typeof globalThis.fetch): Promise<Cover> {
  const response = await fetch(address, { signal: AbortSignal.timeout(TIME_LIMIT) });
  const type = response.headers.get('content-type') || 'image/jpeg';
  if (!response.ok || !type.startsWith('image/')) {
    await response.body?.cancel();
    throw new Error(`No cover: ${response.status} ${type}`);
  }
  return { type, bytes: Buffer.from(await response.arrayBuffer()) };
}

/** Gives the cover with an address, and remembers the last one. */
export function createCoverLoader(fetch: typeof globalThis.fetch): (address: string) => Promise<Cover> {
  let last: { address: string; cover: Promise<Cover> } | undefined;
  return (address) => {
    if (last?.address === address) return last.cover;
    const request = { address, cover: load(address, fetch) };
    last = request;
    request.cover.catch(() => {
      if (last === request) last = undefined;
    });
    return request.cover;
  };
}
