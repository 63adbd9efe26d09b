/** By this the server counts who watches, also without a sign-in. */
import { readText, writeText } from '../../core/storage';

const KEY = 'kavoron_onair_vid';
const LENGTH = 10;

let id = readText(KEY) ?? '';

/** Stays the same on this device, and says nothing of the user. */
export function viewerId(): string {
  if (!/^[a-z0-9]{1,10}$/.test(id)) {
    id = Array.from(crypto.getRandomValues(new Uint8Array(LENGTH)), (byte) => (byte % 36).toString(36)).join(
      '',
    );
    writeText(KEY, id);
  }
  return id;
}
