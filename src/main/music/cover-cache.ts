/** The server sends covers without caching headers; every view of the library would load them all again. */
import { session } from 'electron';
import { COVER_ADDRESSES, cacheableHeaders } from './cover-headers';

export function startCoverCache(): void {
  session.defaultSession.webRequest.onHeadersReceived({ urls: COVER_ADDRESSES }, (details, callback) => {
    callback(
      details.statusCode === 200 ? { responseHeaders: cacheableHeaders(details.responseHeaders) } : {},
    );
  });
}
