/** The administrators' area. */
import { routes } from '../../routing';

export const adminRoutes = routes({});
