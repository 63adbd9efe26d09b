/** Who is whose friend. */

import type { Account } from '../accounts';
import { keep, type World } from '../world';

/** By the accounts' short names. */
const beginnings = [
  ['lena', 'jonas'],
  ['lena', 'mira'],
  ['lena', 'emil'],
  ['jonas', 'mira'],
] as const;

/** In pairs; routes that make friends or part them change the list. */
export const friendships = keep((world: World) =>
  beginnings.flatMap(([one, other]): [Account, Account][] => {
    const [account, friend] = [world.account(one), world.account(other)];
    return account && friend ? [[account, friend]] : [];
  }),
);

export const friendsOf = (world: World, account: Account): Account[] =>
  friendships(world).flatMap(([one, other]) => (one === account ? other : other === account ? one : []));
