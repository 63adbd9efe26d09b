/** What the account's devices play, and their commands to one another. */
import { routes } from '../../routing';

export const connectRoutes = routes({});
