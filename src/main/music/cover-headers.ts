/** Which of the server's replies are covers, and the headers that make the web engine keep them. */

export const COVER_ADDRESSES = ['library/art', 'listen/art', 'radio/community/art'].map(
  (path) => `*://*/api/${path}/*`,
);

const REPLACED = new Set(['cache-control', 'pragma', 'expires']);

export function cacheableHeaders(headers: Record<string, string[]> = {}): Record<string, string[]> {
  const kept = Object.entries(headers).filter(([name]) => !REPLACED.has(name.toLowerCase()));
  return { ...Object.fromEntries(kept), 'Cache-Control': ['public, max-age=2592000'] };
}
