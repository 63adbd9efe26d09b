/** Whether the account may administer, and has unlocked that. */

import { routes } from '../../routing';

export const adminRoutes = routes({
  'GET /api/adminx/me': ({ account }) => ({
    is_admin: account.isAdmin,
    unlocked: false,
    method: 'email',
    email: account.email,
  }),
});
