/** The 20,000 accounts that administrators find: those that can sign in here, and invented ones. */
import type { AdminUserRecord } from '../../../src/page/admin/admin-area/accounts';
import type { Account } from '../accounts';
import { presenceOf } from '../people/presence';
import { factorOf } from '../second-factor';
import { keep, type World } from '../world';

const COUNT = 20_000;
const FIRST_ID = 1000;
const DAY = 86_400;
const now = () => Date.now() / 1000;

export interface ListedAccount extends AdminUserRecord {
  created_at: number;
  /** In megabytes; 0 for none. */
  limit: number;
}

const FIRST_NAMES =
  'Ayla Ben Carla Deniz Elif Finn Greta Hannes Ines Jonas Katja Levin Mara Nils Olga Paul Rosa Samir Tilda Yusuf'.split(
    ' ',
  );
const LAST_NAMES =
  'Albrecht Brandt Çelik Dietz Ebert Fuchs Grabowski Hoffmann Iversen Jansen Krüger Lorenz Möller Nowak Öztürk Petersen Richter Sommer Thiele Vogt'.split(
    ' ',
  );
const at = (list: readonly string[], place: number) => list[place % list.length] ?? '';

function invented(index: number): ListedAccount {
  const name = `${at(FIRST_NAMES, index * 7)} ${at(LAST_NAMES, Math.floor(index / 20) + index)}`;
  const short = name
    .toLowerCase()
    .normalize('NFD')
    .replace(/[^a-z ]/g, '')
    .replace(' ', '.');
  const created = now() - ((index * 37) % 900) * DAY;
  const seen = Math.max(created, now() - ((index * 13) % 400) * 7200);
  return {
    id: FIRST_ID + index,
    name: index % 61 ? name : '',
    email: `${short}${index}@example.com`,
    is_admin: false,
    admin_fixed: false,
    banned: index % 397 === 5,
    verified: index % 23 !== 0,
    created_at: created,
    last_login_at: seen,
    last_seen_at: index % 31 ? seen : '',
    last_ip: index % 9 ? `203.0.113.${index % 250}` : '127.0.0.1',
    last_seen_noip: index % 107 === 3,
    sessions: index % 4,
    download_count: (index * 11) % 240,
    twofa: index % 6 === 0,
    limit: 0,
  };
}

const known = (world: World, account: Account): ListedAccount => ({
  id: account.id,
  name: account.name,
  email: account.email,
  is_admin: account.isAdmin,
  admin_fixed: account.isAdmin,
  banned: false,
  verified: true,
  created_at: now() - 400 * DAY,
  last_login_at: now() - 3600,
  last_seen_at: now() - 60,
  last_ip: '203.0.113.7',
  last_seen_noip: false,
  sessions: world.sessionsOf(account).length,
  download_count: 0,
  twofa: factorOf(account).method !== null,
  limit: 0,
});

const changed = keep((_: World) => new Map<number, Partial<ListedAccount> | null>());
const strangers = keep((_: World) => Array.from({ length: COUNT }, (_, index) => invented(index)));

/** What an administrator does to an account; null deletes it. */
export const changeAccount = (world: World, id: number, change: Partial<ListedAccount> | null): void => {
  const former = changed(world).get(id);
  changed(world).set(id, change && { ...former, ...change });
};

export const listedAccounts = (world: World): ListedAccount[] =>
  [...world.accounts.map((account) => known(world, account)), ...strangers(world)].flatMap((account) => {
    const change = changed(world).get(account.id);
    return change === null ? [] : { ...account, ...change };
  });

/** Who is there: those with an account here, and some of the others. */
export function onlineNow(world: World) {
  const people = world.accounts
    .map((account) => ({ account, presence: presenceOf(account) }))
    .filter(({ presence }) => presence.devices.length > 0)
    .map(({ account, presence: { devices, lastSeen, isPlaying, isPrivate, track } }) => ({
      id: account.id,
      name: account.name,
      devices,
      last_seen: lastSeen / 1000,
      playing: isPlaying,
      private: isPrivate,
      track: isPrivate ? '' : (track ?? ''),
    }));
  const minute = Math.floor(Date.now() / 60_000);
  const others = strangers(world).slice(minute % 500, (minute % 500) + 8);
  return [
    ...people,
    ...others.map(({ id, name }, index) => ({
      id,
      name,
      devices: [index % 2 ? 'Android-App' : 'Web-Player'],
      last_seen: now() - index * 9,
      playing: index % 3 === 0,
      private: index % 3 === 0,
      track: '',
    })),
  ];
}
