/** Playlists that friends fill and rank together, and listening parties. */
import { routes } from '../../routing';

export const sharedListRoutes = routes({});
