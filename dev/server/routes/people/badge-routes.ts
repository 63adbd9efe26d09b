/** What earns badges and only the page can see. */
import { achievementsOf } from '../../people/achievements';
import { Refusal, routes } from '../../routing';

export const badgeRoutes = routes({
  'POST /api/badges/ping': ({ account, body }) => {
    const kind = body.text('kind');
    if (!['album', 'smart', 'eq'].includes(kind)) throw new Refusal('Dafür gibt es kein Abzeichen');
    const { reports } = achievementsOf(account);
    reports.set(kind, (reports.get(kind) ?? 0) + 1);
    return {};
  },
});
