/** The account's Echo speakers. */
import { routes } from '../../routing';

export const echoRoutes = routes({});
