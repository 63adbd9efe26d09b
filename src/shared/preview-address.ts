/** Addresses of 30-second previews, which may carry the moment at which they stop working. */

const MARGIN = 60_000;

/** Whether the address still works for a while. */
export function isFresh(address: string): boolean {
  const expiry = /exp=(\d{9,})/.exec(address)?.[1];
  return expiry === undefined || Number(expiry) * 1000 - Date.now() > MARGIN;
}
