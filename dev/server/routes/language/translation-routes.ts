/** Languages that the server translates into. */
import { openRoutes } from '../../routing';

export const translationRoutes = openRoutes({});
