import { expect, it } from 'vitest';
import { extractJoinCode } from './join-code';

it.each([
  ['kavoron://join/ab12cd/', 'AB12CD'],
  ['KAVORON://Join/x9?from=discord', 'X9'],
  ['kavoron://join/', null],
  ['kavoron://join/-x', null],
  ['https://example.org/join/ab12cd', null],
])('reads the code of %s as %s', (address, code) => {
  expect(extractJoinCode(address)).toBe(code);
});
