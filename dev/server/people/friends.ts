/** Who is whose friend, who would like to be, and who invites whom to listen along. */

import type { MeSummary } from '../../../src/page/facades/people';
import type { Account } from '../accounts';
import { inventedTracks } from '../invented-libraries';
import { keep, type World } from '../world';
import type { Life } from './daily-lives';

/** By the accounts' short names. */
const beginnings = [
  ['lena', 'jonas'],
  ['lena', 'mira'],
  ['lena', 'emil'],
  ['jonas', 'mira'],
] as const;

const CROWD =
  'Ada Ben Carla David Elif Finn Greta Hannes Ida Jakob Klara Levi Malte Nele Oskar Paula Quirin Rosa Samir Tilda Ugo Vera Wanda Xaver Yara Zoe Anton Britta Cem Dora Emre Frieda Gustav Hilda Ivo Jette Kasimir Lotte Milan Nora-Marie Ole Pia Ruben Selma Theo'.split(
    ' ',
  );
const HOSTILE = [
  '<img src=x onerror=alert(1)>',
  '"><script>alert(1)</script>',
  'שלום עולם',
  'Ein Name, der nicht enden will und deshalb auch in der breitesten Zeile keinen Platz findet',
  '👩‍👩‍👧‍👦🎸',
  '   ',
];

const LIVES: readonly Life[] = [
  { device: 'Windows-App', rhythm: [['hears', 60]] },
  { device: 'Android-App', rhythm: [['is there', 30]] },
  { device: 'iPhone-App', rhythm: [['hears privately', 60]] },
  { device: 'Web-Player', rhythm: [['is away', 45]] },
  { device: 'Web-Player', rhythm: [['is away', 6 * 24 * 60]] },
];

/** Friends whom nobody signs in as, for the accounts that try how much the page bears. */
function strangers(world: World, short: string, names: readonly string[]): [Account, Account][] {
  const account = world.account(short);
  if (!account) return [];
  return names.map((name, index) => {
    const friend = world.addAccount(name, `${short}-${index + 1}@example.org`, 'musik');
    friend.life = LIVES[index % LIVES.length];
    for (const track of inventedTracks(index + 5).slice(index)) friend.music.library.set(track.name, track);
    return [account, friend];
  });
}

/** In pairs; routes that make friends or part them change the list. */
export const friendships = keep((world: World) => [
  ...beginnings.flatMap(([one, other]): [Account, Account][] => {
    const [account, friend] = [world.account(one), world.account(other)];
    return account && friend ? [[account, friend]] : [];
  }),
  ...strangers(world, 'viel', CROWD),
  ...strangers(world, 'wild', HOSTILE),
]);

export const friendsOf = (world: World, account: Account): Account[] =>
  friendships(world).flatMap(([one, other]) => (one === account ? other : other === account ? one : []));

interface Wish {
  from: Account;
  to: Account;
  /** Unix seconds. */
  at: number;
}

const now = () => Math.floor(Date.now() / 1000);
const isBetween = (one: Account, other: Account) => (pair: readonly Account[]) =>
  pair.includes(one) && pair.includes(other);

const requests = keep((world: World): { open: Wish[] } => {
  const [from, to] = [world.account('nora'), world.account('lena')];
  return { open: from && to ? [{ from, to, at: now() - 5 * 3600 }] : [] };
});

export const requestsTo = (world: World, account: Account) =>
  requests(world).open.filter(({ to }) => to === account);
export const requestsFrom = (world: World, account: Account) =>
  requests(world).open.filter(({ from }) => from === account);

/** Ends whatever is between the two: a friendship, or the wish for one. */
export function part(world: World, one: Account, other: Account): void {
  const belongs = isBetween(one, other);
  const all = friendships(world);
  all.splice(0, all.length, ...all.filter((pair) => !belongs(pair)));
  const wishes = requests(world);
  wishes.open = wishes.open.filter(({ from, to }) => !belongs([from, to]));
}

/** Says whether the other one had asked. */
export function accept(world: World, account: Account, other: Account): boolean {
  if (!requestsTo(world, account).some(({ from }) => from === other)) return false;
  part(world, account, other);
  friendships(world).push([account, other]);
  return true;
}

export function befriend(
  world: World,
  from: Account,
  to: Account,
): 'accepted' | 'sent' | 'friends' | 'asked' {
  if (friendships(world).some(isBetween(from, to))) return 'friends';
  if (accept(world, from, to)) return 'accepted';
  if (requestsFrom(world, from).some((wish) => wish.to === to)) return 'asked';
  requests(world).open.push({ from, to, at: now() });
  return 'sent';
}

/** By which others find the account. */
export const codeOf = ({ id }: Account): string => `KAV-${String(id).padStart(4, '0')}`;

/** Who may listen along with the account. */
export const privacyOf = keep((_: Account): { value: MeSummary['privacy'] } => ({ value: 'friends' }));

/** Whether the listener may hear along with the user, as far as that one's choice goes. */
export function mayHear(world: World, listener: Account, user: Account): boolean {
  const { value } = privacyOf(user);
  return value === 'all' || (value === 'friends' && friendsOf(world, user).includes(listener));
}

/** Whom others would like to hear along with them. */
export const invitationsTo = keep((_: Account) => new Map<Account, { track: string; at: number }>());

export function inviteAlong(from: Account, to: Account, track: string): void {
  invitationsTo(to).set(from, { track, at: now() });
}
