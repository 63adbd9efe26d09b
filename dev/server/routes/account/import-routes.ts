/** Playlists and likes from other services. */
import { routes } from '../../routing';

export const importRoutes = routes({});
