/** Every route of the central server's interface. A new subsystem adds one file beside this one and one line here. */

import type { Route } from '../routing';
import { discoveryRoutes } from './discovery';
import { downloadRoutes } from './downloads';
import { jamRoutes } from './jam';
import { libraryRoutes } from './library';
import { playerRoutes } from './player';
import { playlistRoutes } from './playlists';
import { playRoutes } from './plays';
import { radioRoutes } from './radio';
import { signInRoutes } from './sign-in';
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
  ...discoveryRoutes,
  ...radioRoutes,
  ...jamRoutes,
  ...updateRoutes,
].toSorted((a, b) => parameters(a) - parameters(b));
