/** Users' profiles, with their pictures. */
import { routes } from '../../routing';

export const profileRoutes = routes({});
