/** Daily, weekly and monthly quests. */
import { routes } from '../../routing';

export const questRoutes = routes({});
