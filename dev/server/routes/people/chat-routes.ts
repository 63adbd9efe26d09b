/** Messages between friends. */
import { routes } from '../../routing';

export const chatRoutes = routes({});
