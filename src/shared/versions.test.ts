import { expect, test } from 'vitest';
import { compareVersions } from './versions';

test.each([
  ['1.2.10', '1.2.9', 1],
  ['1.2', '1.2.0', 0],
  ['Version 1.3', '1.3', 0],
  ['0.9.9', '1.0', -1],
  ['', '1.0.0', -1],
])('compares %s with %s', (a, b, expected) => {
  expect(compareVersions(a, b)).toBe(expected);
});
