/** The message to all users. */
import { routes } from '../../routing';

export const announcementRoutes = routes({});
