/** Analyses of tracks for the Smart-DJ, and users' ratings of its mixes. */
import { routes } from '../../routing';

export const mixRoutes = routes({});
