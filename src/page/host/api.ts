/** Builds `API` for the host on which the page runs; the player adds what it does on the page's own audio element. */
import { API, provide } from '../core/page';
import { provideAndroidOperations } from './android';
import { discoveryOperations, playReport } from './discovery';
import { isAndroid, offerToPhone } from './host';
import { jamOperations } from './jam';
import { libraryOperations } from './library';
import type { PlaybackOperations } from './playback';
import { playlistOperations } from './playlists';
import { radioOperations } from './radio';
import { signInOperations } from './sign-in';

type ServerOperations = typeof signInOperations &
  typeof libraryOperations &
  typeof playlistOperations &
  typeof radioOperations &
  typeof discoveryOperations &
  typeof jamOperations;

declare module '../core/page' {
  interface ApiOperations extends ServerOperations, PlaybackOperations, Partial<typeof playReport> {}
}

export function startHost(): void {
  provide(API, {
    ...signInOperations,
    ...libraryOperations,
    ...playlistOperations,
    ...radioOperations,
    ...discoveryOperations,
    ...jamOperations,
  });
  // What the Android app doesn't do itself stays a request to the server.
  if (isAndroid) provideAndroidOperations();
  else provide(API, playReport);
  offerToPhone('receiveNativePlayback', 'receiveLocalFiles');
}
