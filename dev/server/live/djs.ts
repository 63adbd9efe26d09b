/** The community's DJs. They go live by the clock, each with a set of sample songs. */

import type { Account } from '../accounts';
import { personaOf } from '../people/persona';
import { keep, type World } from '../world';

export interface Dj {
  id: number;
  name: string;
  /** The path of the picture on the server. */
  avatar: string | null;
  bio: string;
  website: string;
  /** How many sets the DJ has played live. */
  sessions: number;
  /** Followers besides the server's accounts. */
  fans: number;
  title: string;
  /** Minutes on air and minutes of rest, which the clock repeats. */
  rhythm: readonly [live: number, rests: number];
  screen: boolean;
  cam: boolean;
}

const FIRST_ID = 9001;
const FIRST_OF_MANY = 9100;
const FIRST_HOSTILE = 9900;

const picture = (id: number) => `/api/onair/picture/${id}`;
const plain = { avatar: null, bio: '', website: '', sessions: 0, fans: 0, screen: false, cam: false };

const community: readonly Dj[] = [
  {
    ...plain,
    id: FIRST_ID,
    name: 'Marlene Vogt',
    avatar: picture(FIRST_ID),
    bio: 'House und Elektro aus Bremen.\nJeden Freitag live, sonst wenn der Regen es will.',
    website: 'https://marlenevogt.example/sets/',
    sessions: 48,
    fans: 1284,
    title: 'Nachtschicht am Hafen',
    cam: true,
    rhythm: [55, 5],
  },
  {
    ...plain,
    id: FIRST_ID + 1,
    name: 'Tariq Benali',
    avatar: picture(FIRST_ID + 1),
    bio: 'Alles von Platte, nichts vom Band.',
    website: 'tariqbenali.example',
    sessions: 17,
    fans: 391,
    title: 'Vinyl & Tee',
    cam: true,
    screen: true,
    rhythm: [25, 10],
  },
  {
    ...plain,
    id: FIRST_ID + 2,
    name: 'Kollektiv Hafenlicht',
    avatar: picture(FIRST_ID + 2),
    bio: 'Vier Leute, zwei Plattenspieler, ein Raum.',
    sessions: 102,
    fans: 5310,
    title: 'Warm-up',
    screen: true,
    rhythm: [8, 22],
  },
  { ...plain, id: FIRST_ID + 3, name: 'Juna', fans: 1, title: 'Leise Stunde', rhythm: [0, 60] },
];

/** For the account with very much of everything. */
const many: readonly Dj[] = Array.from({ length: 60 }, (_, index) => ({
  ...plain,
  id: FIRST_OF_MANY + index,
  name: `DJ Nummer ${index + 1}`,
  avatar: index % 3 ? picture(FIRST_OF_MANY + index) : null,
  fans: index * 37,
  title: `Set ${index + 1}`,
  rhythm: index % 4 ? [60, 0] : [0, 60],
  cam: index % 2 === 0,
  screen: index % 5 === 0,
}));

const hostile: readonly Dj[] = [
  '<img src=x onerror=alert(1)>',
  '"); background: red; ("',
  'שלום עולם (live) !',
  `Ein Name ohne Ende ${'und immer weiter '.repeat(12)}`,
  'OhneEinLeerzeichen'.repeat(12),
  ' ',
].map((name, index) => ({
  ...plain,
  id: FIRST_HOSTILE + index,
  name,
  avatar: index === 1 ? 'javascript:alert(1)' : null,
  title: `${name} & <b>Set</b>`,
  bio: `</div><script>alert(1)</script>\n${name.repeat(5)}`,
  website: ['javascript:alert(document.domain)', 'HTTPS://Example.org:8080/"><b>x', 'ftp://x'][index] ?? name,
  fans: 10 ** index,
  rhythm: [60, 0],
}));

/** People with an account who play now and then. */
const withAccount: Readonly<Record<string, Partial<Dj>>> = {
  jonas: {
    title: 'Küchenradio live',
    rhythm: [50, 10],
    sessions: 9,
    fans: 23,
    cam: true,
    bio: 'Kochen und auflegen, gleichzeitig.',
  },
  mira: { title: 'Spätstück', rhythm: [12, 18], sessions: 4, fans: 12 },
};

function accountDj(account: Account): Dj {
  const { id, name, email } = account;
  const [short = ''] = email.split('@');
  const own = withAccount[short];
  return {
    ...plain,
    title: 'Live-Set',
    rhythm: [0, 60],
    ...own,
    id,
    name,
    avatar: personaOf(account).avatar,
  };
}

/** Finds a DJ by id; every account may become one. */
export function djOf(world: World, id: number): Dj | undefined {
  const account = world.account(id);
  return account ? accountDj(account) : [...community, ...many, ...hostile].find((dj) => dj.id === id);
}

/** Those whom an account finds in the directory: who is new finds nobody, others very many or hostile ones. */
export function djsFor(world: World, account: Account | undefined): readonly Dj[] {
  const [short = ''] = account?.email.split('@') ?? [];
  if (short === 'leer') return [];
  if (short === 'viel' || short === 'riesig') return [...community, ...many];
  if (short === 'wild') return [...hostile, ...community];
  const people = world.accounts.filter(({ email }) => (email.split('@')[0] ?? '') in withAccount);
  return [...people.map(accountDj), ...community];
}

const beginnings: Readonly<Record<string, readonly number[]>> = {
  lena: [FIRST_ID, FIRST_ID + 2, FIRST_ID + 3],
  wild: [FIRST_HOSTILE, FIRST_HOSTILE + 3],
  viel: [FIRST_ID, ...many.slice(0, 30).map(({ id }) => id)],
};

/** The DJs whom an account follows, by their ids. */
export const followedBy = keep(({ email }: Account) => new Set(beginnings[email.split('@')[0] ?? '']));

export const followersOf = (world: World, { id, fans }: Dj): number =>
  fans + world.accounts.filter((account) => followedBy(account).has(id)).length;
