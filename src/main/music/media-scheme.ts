/** The pages' way to audio files: addresses of the scheme "kavoron-media", and the cache behind them. */
import { join } from 'node:path';
import { app, protocol } from 'electron';
import { settings } from '../main-settings';
import { answer, hear } from '../page-bridge';
import { netFetch } from '../system/fetch';
import { MediaCache, type Track } from './audio-cache';
import { answerMedia } from './media-reply';

function fetchTrack({ name, token }: Track, init: RequestInit & { headers?: Record<string, string> }) {
  // Half a character in a name has no code for an address: the buffer puts the usual sign in its place, as pages do.
  const file = `${encodeURIComponent(Buffer.from(name).toString())}?token=${encodeURIComponent(token)}`;
  return netFetch(`${settings.serverAddress}/api/library/file/${file}`, {
    ...init,
    // The browser's own cache would hold every song once more, in place of the covers.
    cache: 'no-store',
    headers: { 'User-Agent': `Kavoron-Desktop/${app.getVersion()} ${process.platform}`, ...init.headers },
  });
}

export function startMediaScheme(): void {
  const cache = new MediaCache({
    folder: join(app.getPath('userData'), 'audio-cache'),
    fetchTrack: (track, signal) => fetchTrack(track, { signal }),
  });
  protocol.handle('kavoron-media', (request) =>
    answerMedia(request, {
      cache,
      fetchTrack: (track, range) => fetchTrack(track, { headers: range ? { Range: range } : {} }),
    }),
  );

  hear('prefetchTracks', ([userId, names, token]) => {
    if (!Array.isArray(names)) return;
    cache.prefetch(
      names.map((name) => ({ userId: String(userId), name: String(name), token: String(token) })),
    );
  });
  hear('songLoads', ([isLoading]) => cache.holdBack(isLoading === true));
  hear('leaveTrack', ([userId, name]) => {
    cache.leave({ userId: String(userId), name: String(name), token: '' });
  });
  answer('mediaCacheInfo', () => cache.info());
  answer('clearMediaCache', async () => {
    await cache.clear();
    return true;
  });
}
