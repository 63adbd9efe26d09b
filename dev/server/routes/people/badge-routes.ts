/** What earns badges and only the page can see. */
import { routes } from '../../routing';

export const badgeRoutes = routes({});
