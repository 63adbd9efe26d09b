/** The shelves that the server puts together for the user, and artists' pages. */
import { routes } from '../../routing';

export const forYouRoutes = routes({});
