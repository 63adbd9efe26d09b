/** Feeds the overlays in streaming software with what the pages tell, and serves them to programs on this computer alone. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { app } from 'electron';
import { messageOf } from '../../shared/message-of';
import { settings } from '../main-settings';
import { answer, hear, safeSend } from '../page-bridge';
import { overlayPageFile } from '../pages';
import { netFetch } from '../system/fetch';
import { getMainWindow } from '../windows/main-window';
import { onNowPlaying } from '../windows/window-relays';
import { createOverlayFeed } from './overlay-feed';
import { createOverlayServer } from './overlay-server';

export function startOverlayService(): void {
  const feed = createOverlayFeed({
    designFile: join(app.getPath('userData'), 'overlay-config.json'),
    textFile: () => join(app.getPath('documents'), 'Kavoron', 'nowplaying.txt'),
    onCount: (count) => safeSend(getMainWindow(), 'onOverlayClients', count),
  });
  onNowPlaying(feed.setSong);
  answer('overlayGetConfig', feed.design);
  answer('overlayClientCount', feed.count);
  hear('overlaySetConfig', ([design]) => feed.setDesign(design));
  hear('overlayAudio', ([frame]) => feed.send('a', frame));
  hear('overlayEvent', ([event]) => feed.send('ev', event));

  const server = createOverlayServer({
    feed,
    readPage: () => readFile(overlayPageFile, 'utf8'),
    fetch: (address, init) => netFetch(String(address), init),
  });
  const warn = (failure: unknown) =>
    console.warn('[Kavoron] Overlay-Server konnte nicht starten:', messageOf(failure));
  server.on('error', warn);
  try {
    server.listen(Number(settings.overlayPort), '127.0.0.1');
  } catch (failure) {
    // The setting is no port.
    warn(failure);
  }
}
