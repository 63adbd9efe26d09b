import { expect, test } from 'vitest';
import { cacheableHeaders } from './cover-headers';

test("replaces the server's caching headers, however they are written", () => {
  const headers = {
    'content-type': ['image/png'],
    'cache-control': ['no-store'],
    PRAGMA: ['no-cache'],
    Expires: ['0'],
  };
  expect(cacheableHeaders(headers)).toEqual({
    'content-type': ['image/png'],
    'Cache-Control': ['public, max-age=2592000'],
  });
});
