/** What the user's smart home is told of. */
import { routes } from '../../routing';

export const homeRoutes = routes({});
