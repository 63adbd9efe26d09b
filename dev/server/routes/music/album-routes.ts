/** Albums of the catalogue. */
import { routes } from '../../routing';

export const albumRoutes = routes({});
