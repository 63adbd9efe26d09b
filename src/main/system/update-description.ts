/** Reads what the update server offers, from the first of its addresses that answers sensibly. */

export type Fetch = (
  address: string,
  init: RequestInit & { headers?: Record<string, string> },
) => Promise<Response>;

export interface UpdateInfo {
  /** Empty, like the address, when the server names none. */
  version: string;
  url: string;
  /** The installer's bytes; 0 when the server doesn't say. */
  size: number;
  changes: string[];
}

const ANSWER_WITHIN_MS = 30_000;

/** Fails with one entry for each address when none of them answers. */
export async function fetchUpdateInfo(addresses: readonly string[], fetch: Fetch): Promise<UpdateInfo> {
  const failures: string[] = [];
  for (const address of addresses) {
    const path = address.replace(/^\w+:\/\/[^/]*/, '').replace(/\?.*/, '');
    const text = await fetchText(address, fetch).catch((failure: Error) => {
      failures.push(`${failure.message} bei ${path}`);
    });
    if (text === undefined) continue;
    const description = parse(text);
    if (description === undefined) failures.push(`Kein JSON bei ${path} (PHP aktiv?)`);
    else if (!isDescription(description)) failures.push(`Unerwartete Antwort bei ${path}`);
    else return readInfo(description);
  }
  throw new Error(failures.join(' · '));
}

async function fetchText(address: string, fetch: Fetch): Promise<string> {
  // No answer that a cache kept can stand for the server's.
  const response = await fetch(`${address}${address.includes('?') ? '&' : '?'}c=${Date.now()}`, {
    headers: { 'Cache-Control': 'no-cache' },
    signal: AbortSignal.timeout(ANSWER_WITHIN_MS),
  });
  if (!response.ok) {
    await response.body?.cancel();
    throw new Error(`HTTP ${response.status}`);
  }
  const text = await response.text();
  if (!text) throw new Error('');
  return text;
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

type Description = { version_name: unknown; url?: unknown; size?: unknown; changelog?: unknown };

const isDescription = (value: unknown): value is Description =>
  typeof value === 'object' && value !== null && 'version_name' in value;

function readInfo({ version_name, url, size, changelog }: Description): UpdateInfo {
  const text = (value: unknown): string => (typeof value === 'string' ? value : '');
  return {
    version: text(version_name),
    url: text(url),
    size: Number(typeof size === 'number' ? size : text(size)) || 0,
    changes: text(changelog)
      .split(/\r?\n/)
      .map((line) => line.replace(/^[-•*]\s*/, '').trim())
      .filter(Boolean),
  };
}
