/** The code step of the sign-in, and its settings. */
import { routes } from '../../routing';

export const twoFactorRoutes = routes({});
