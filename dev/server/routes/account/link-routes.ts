/** Other apps that may control the music. */
import { routes } from '../../routing';

export const linkRoutes = routes({});
