/** Every route of the central server's interface. A new subsystem adds one file beside this one and one line here. */

import type { Route } from '../routing';
import { discoveryRoutes } from './discovery';
import { downloadRoutes } from './downloads';
import { instantPlayRoutes } from './instant-play';
import { jamRoutes } from './jam';
import { libraryRoutes } from './library';
import { ownLyricsRoutes } from './own-lyrics';
import { playerRoutes } from './player';
import { playlistRoutes } from './playlists';
import { playRoutes } from './plays';
import { previewRoutes } from './previews';
import { radioRoutes } from './radio';
import { signInRoutes } from './sign-in';
import { studioRoutes } from './studio';
import { updateRoutes } from './updates';

// A fixed path goes before one with a parameter in its place: /api/albums/mine before /api/albums/:id.
const parameters = ({ name }: Route): number => name.split(':').length;

export const apiRoutes: readonly Route[] = [
  ...signInRoutes,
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
  ...jamRoutes,
  ...updateRoutes,
].toSorted((a, b) => parameters(a) - parameters(b));
