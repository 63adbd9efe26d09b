/** How an account shows itself to others. */

import type { Flair, QuestFrame } from '../../../src/page/facades/people';
import type { Account } from '../accounts';
import { keep } from '../world';
import { achievementsOf, numberOf, rankOf, shortName } from './achievements';

interface Persona {
  /** The path of the picture on the server. */
  avatar: string | null;
  /** What stands behind the name. */
  readonly flair: Flair;
}

const PICTURED = ['lena', 'jonas', 'mira'];
const FRAMES = [null, 'bronze', null, 'silver', 'vinyl', null, 'diamond', 'legend'] as const;
const worn: Partial<Record<string, QuestFrame>> = {
  lena: 'silver',
  jonas: 'gold',
  mira: 'eq',
  wild: 'neon',
};

/** The frame around the account's picture. */
export const frameOf = keep((account: Account): { worn: QuestFrame | null } => ({
  worn: worn[shortName(account)] ?? FRAMES[numberOf(account) % FRAMES.length] ?? null,
}));

export const personaOf = keep(
  (account: Account): Persona => ({
    avatar: PICTURED.includes(shortName(account)) ? `/api/avatar/${account.id}/0` : null,
    get flair() {
      const { level, name } = rankOf(account);
      const { showcase } = achievementsOf(account);
      return { rank: level, rank_name: name, badges: showcase, frame: frameOf(account).worn };
    },
  }),
);
