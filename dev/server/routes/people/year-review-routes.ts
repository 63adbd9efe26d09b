/** The user's year in music. */
import { routes } from '../../routing';

export const yearReviewRoutes = routes({});
