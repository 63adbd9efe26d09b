/** Commands to the light show from the phone and the chat. */
import { routes } from '../../routing';

export const lightRoutes = routes({});
