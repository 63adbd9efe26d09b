/** The look that follows the user to other devices. */
import { routes } from '../../routing';

export const designSyncRoutes = routes({});
