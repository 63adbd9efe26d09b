/** Designs that users keep and share. */
import { routes } from '../../routing';

export const themeRoutes = routes({});
