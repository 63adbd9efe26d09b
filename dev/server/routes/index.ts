/** Every route of the central server's interface. A new subsystem adds one file beside this one and one line here. */

import { outsideRoutes } from '../outside/sign-in';
import type { Route } from '../routing';
import { connectionRoutes } from './account/connection-routes';
import { signInRoutes } from './account/sign-in-routes';
import { adminRoutes } from './admin/admin-routes';
import { updateRoutes } from './desktop/update-routes';
import { onAirRoutes } from './live/on-air-routes';
import { discoveryRoutes } from './music/discovery-routes';
import { downloadRoutes } from './music/download-routes';
import { instantPlayRoutes } from './music/instant-play-routes';
import { libraryRoutes } from './music/library-routes';
import { playRoutes } from './music/play-routes';
import { playlistRoutes } from './music/playlist-routes';
import { previewRoutes } from './music/preview-routes';
import { radioRoutes } from './music/radio-routes';
import { friendRoutes } from './people/friend-routes';
import { jamRoutes } from './people/jam-routes';
import { ownLyricsRoutes } from './player/own-lyrics-routes';
import { playerRoutes } from './player/player-routes';
import { studioRoutes } from './player/studio-routes';

// A fixed path goes before one with a parameter in its place: /api/albums/mine before /api/albums/:id.
const parameters = ({ name }: Route): number => name.split(':').length;

export const apiRoutes: readonly Route[] = [
  ...signInRoutes,
  ...connectionRoutes,
  ...libraryRoutes,
  ...playlistRoutes,
  ...downloadRoutes,
  ...playRoutes,
  ...playerRoutes,
  ...ownLyricsRoutes,
  ...studioRoutes,
  ...discoveryRoutes,
  ...instantPlayRoutes,
  ...previewRoutes,
  ...radioRoutes,
  ...friendRoutes,
  ...jamRoutes,
  ...onAirRoutes,
  ...adminRoutes,
  ...updateRoutes,
  ...outsideRoutes,
].toSorted((a, b) => parameters(a) - parameters(b));
