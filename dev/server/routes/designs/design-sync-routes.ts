/** The look that follows the user to other devices. */
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { keep } from '../../world';

const looks = keep((_: Account) => ({ data: null as object | null, updated: 0, device: '' }));

export const designSyncRoutes = routes({
  'GET /api/me/design': ({ account }) => ({ ...looks(account) }),

  'POST /api/me/design': ({ account, body }) => {
    const { data } = body.record;
    if (!(data instanceof Object)) throw new Refusal('Das Design fehlt');
    const look = looks(account);
    assign(look, { data, device: body.text('device') });
    // Stamps are times in milliseconds, and grow also when two devices come at once.
    look.updated = Math.max(Date.now(), look.updated + 1);
    return { updated: look.updated };
  },
});
