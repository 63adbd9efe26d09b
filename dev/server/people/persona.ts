/** How an account shows itself to others. */

import type { Flair, QuestFrame } from '../../../src/page/facades/people';
import type { Account } from '../accounts';
import { keep } from '../world';
import { achievementsOf, numberOf, rankOf, shortName } from './achievements';

interface Persona {
  /** The path of the picture on the server. */
  avatar: string | null;
  /** What stands behind the name. */
  flair: Flair | null;
}

const PICTURED = ['lena', 'jonas', 'mira'];
const FRAMES = [null, 'bronze', null, 'silver', 'vinyl', null, 'diamond', 'legend'] as const;
const worn: Partial<Record<string, QuestFrame>> = {
  lena: 'silver',
  jonas: 'gold',
  mira: 'eq',
  wild: 'neon',
};

export const personaOf = keep((account: Account): Persona => {
  const { level, name } = rankOf(account);
  const short = shortName(account);
  const { showcase } = achievementsOf(account);
  return {
    avatar: PICTURED.includes(short) ? `/api/avatar/${account.id}/0` : null,
    flair: {
      rank: level,
      rank_name: name,
      badges: showcase,
      frame: worn[short] ?? FRAMES[numberOf(account) % FRAMES.length] ?? null,
    },
  };
});
