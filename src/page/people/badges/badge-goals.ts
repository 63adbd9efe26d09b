/** How far somebody is with the badges, told alike wherever it shows. */
import type { BadgeEntry } from '../../facades/people';

/** Who administers is no goal. */
export const badgeGoals = (badges: readonly BadgeEntry[]): BadgeEntry[] =>
  badges.filter(({ id, earned }) => earned || id !== 'admin');

/** Such as "20 / 50". */
export function badgeCount(badges: readonly BadgeEntry[]): string {
  const goals = badgeGoals(badges);
  return `${goals.filter(({ earned }) => earned).length} / ${goals.length}`;
}
