/** Publishing, editing, deleting and reporting songs and albums. */
import { routes } from '../../routing';

export const uploadSendingRoutes = routes({});
