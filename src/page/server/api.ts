/** Builds `API` for the host on which the page runs; the player adds what it does on the page's own audio element. */

import { isAndroid, offerToPhone } from '../core/host';
import { API, provide } from '../core/page';
import { provideAndroidOperations } from './android-app';
import { discoveryOperations, playReport } from './discovery-operations';
import { jamOperations } from './jam-operations';
import { libraryOperations } from './library-operations';
import type { PlaybackOperations } from './player-operations';
import { playlistOperations } from './playlist-operations';
import { radioOperations } from './radio-operations';
import { signInOperations } from './sign-in-operations';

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
