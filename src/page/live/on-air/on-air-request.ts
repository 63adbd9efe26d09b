/** Asks the server's On Air module. What failed stands in the answer's `error`, as a text for the user. */
import { API_BASE, route, serverModule } from '../../core/request';

export const askOnAir = serverModule('kavoron_onair');

/** The whole address of a picture or a stream, which the server may give as a path; empty for none. */
export function absoluteAddress(address: string | null | undefined): string {
  if (!address) return '';
  if (/^https?:\/\//i.test(address)) return address;
  return address.startsWith('/') ? new URL(API_BASE + address, location.href).href : '';
}

/** The cover of a song that a DJ plays; no sign-in is needed for it. */
export const songArtAddress = (djId: number, file: string): string =>
  absoluteAddress(route`/api/onair/art/${djId}?f=${file}`);
