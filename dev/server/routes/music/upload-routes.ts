/** Songs and albums that users publish. */
import { routes } from '../../routing';

export const uploadRoutes = routes({});
