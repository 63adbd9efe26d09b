/** The season that administrators chose for everybody. */
import { openRoutes } from '../../routing';

export const seasonRoutes = openRoutes({});
