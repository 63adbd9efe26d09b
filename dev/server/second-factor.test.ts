/*
 * Holds authenticatorCode to known codes for one key; the times are in seconds, and 59 falls in
 * step 1.
 */
import { expect, it } from 'vitest';
import { authenticatorCode } from './second-factor';

// From the appendix of RFC 6238
it.each([
  [59, '287082'],
  [1_111_111_109, '081804'],
  [20_000_000_000, '353130'],
])('shows after %i s what every authenticator app does', (seconds, code) => {
  expect(authenticatorCode(Buffer.from('12345678901234567890'), seconds * 1000)).toBe(code);
});
