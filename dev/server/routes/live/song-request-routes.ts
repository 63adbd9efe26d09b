/** Songs that viewers wish for in the stream's chat. */
import { routes } from '../../routing';

export const songRequestRoutes = routes({});
