/** The badges and ranks that accounts have earned, and how far they are with the others. */

import type { BadgeEntry, ProfileResponse } from '../../../src/page/facades/people';
import { clamp } from '../../../src/shared/clamp';
import { type Account, LIKES } from '../accounts';
import { keep } from '../world';

/** What counts besides the music that an account holds. */
interface Merits {
  hours: number;
  /** In UTC. */
  since: string;
  friends: number;
  plays: number;
  streak: number;
  level: number;
  quests: number;
  /** Badges that something else has earned. */
  others: readonly string[];
}

const newcomer: Merits = {
  hours: 0,
  plays: 0,
  friends: 0,
  streak: 0,
  level: 1,
  quests: 0,
  others: [],
  since: new Date(Date.now() - 2 * 86_400_000).toISOString().slice(0, 19).replace('T', ' '),
};

/** By short name. */
const records: Partial<{ [name: string]: Partial<Merits> }> = {
  lena: {
    hours: 342,
    plays: 5120,
    friends: 3,
    streak: 12,
    level: 6,
    quests: 18,
    since: '2026-01-01 12:00:00',
    others: ['night', 'explorer', 'designer', 'album_fan', 'halloween', 'xmas', 'summer', 'beta'],
  },
  jonas: {
    hours: 1290,
    plays: 14_800,
    friends: 2,
    streak: 41,
    level: 27,
    quests: 312,
    since: '2024-05-14 18:20:00',
    others: [
      'radio',
      'dj_live',
      'dj_10h',
      'eq_fan',
      'smart_fan',
      'marathon',
      'newyear',
      'explorer',
      'explorer_500',
    ],
  },
  mira: {
    hours: 88,
    plays: 1460,
    friends: 2,
    streak: 8,
    level: 14,
    quests: 61,
    since: '2026-03-31 23:30:00',
    others: ['morning', 'helper', 'valentine', 'chat_100'],
  },
  emil: { hours: 14, plays: 210, friends: 1, level: 3, quests: 4, since: '2026-10-02 08:00:00' },
  wild: { hours: 2600, plays: 1, level: 50, quests: 600, streak: 120, others: ['admin', 'onair_fan'] },
  admin: { hours: 51, since: '2024-01-01 09:00:00', others: ['admin', 'helper'] },
};

/** The part of the address before the @. */
export const shortName = ({ email }: Account): string => email.split('@')[0] ?? '';

/** Of one of many people, such as wild-3; else 0. */
export const numberOf = (account: Account): number => Number(/-(\d+)$/.exec(shortName(account))?.[1] ?? 0);

/** What one of many people has done, who differ only by their numbers; nothing for the number 0. */
const invented = (number: number): Partial<Merits> => ({
  hours: (number ** 3 * 7) % 2300,
  plays: (number ** 3 * 90) % 21_000,
  streak: (number * 5) % 34,
  quests: (number * 37) % 540,
  ...(number > 0 && {
    level: 4 + 3 * (number % 8),
    since: `2025-${String((number % 12) + 1).padStart(2, '0')}-15 10:00:00`,
  }),
});

const RANKS = [
  [0, 'Neuling', '#d9743a'],
  [5, 'Hörer', '#8d9db8'],
  [25, 'Stammhörer', '#22b573'],
  [75, 'Musikfan', '#14a8b5'],
  [150, 'Enthusiast', '#2f80f5'],
  [300, 'Melomane', '#9a4bf2'],
  [600, 'Audiophil', '#ef3f8f'],
  [1000, 'Legende', '#f04a3e'],
  [2000, 'Ikone', '#f2b01e'],
] as const;

type Measure = (record: Merits, account: Account) => number;
const hours: Measure = (record) => record.hours;
const tracks: Measure = (_, { music }) => music.library.size;
const likes: Measure = (_, { music }) => music.playlists.get(LIKES)?.tracks.length ?? 0;
const friends: Measure = (record) => record.friends;
const days: Measure = ({ since }) => (Date.now() - Date.parse(`${since.replace(' ', 'T')}Z`)) / 86_400_000;
const streak: Measure = (record) => record.streak;
const quests: Measure = (record) => record.quests;
const level: Measure = (record) => record.level;
const plays: Measure = (_, account) => playsOf(account);

type Row = readonly [id: string, name: string, desc: string, icon: string, measure?: Measure, goal?: number];

const rows: readonly Row[] = [
  ['hours_1', 'Erste Stunde', 'Eine Stunde Musik gehört', '🎧', hours, 1],
  ['hours_10', '10 Stunden', '10 Stunden Musik gehört', '🎧', hours, 10],
  ['hours_50', '50 Stunden', '50 Stunden Musik gehört', '🎧', hours, 50],
  ['hours_100', '100 Stunden', '100 Stunden Musik gehört', '🎧', hours, 100],
  ['hours_250', '250 Stunden', '250 Stunden Musik gehört', '🎧', hours, 250],
  ['hours_500', '500 Stunden', '500 Stunden Musik gehört', '🎧', hours, 500],
  ['hours_1000', '1000 Stunden', '1000 Stunden Musik gehört', '🎧', hours, 1000],
  ['lib_50', 'Sammler', '50 Titel in der Mediathek', '💿', tracks, 50],
  ['lib_250', 'Archivar', '250 Titel in der Mediathek', '🗃️', tracks, 250],
  ['lib_1000', 'Musikbibliothek', '1000 Titel in der Mediathek', '📚', tracks, 1000],
  ['night', 'Nachteule', 'Nach Mitternacht noch Musik gehört', '🌙'],
  ['morning', 'Frühaufsteher', 'Vor sechs Uhr schon Musik gehört', '🌅'],
  ['friends_1', 'Gemeinsam', 'Den ersten Freund gefunden', '🤝', friends, 1],
  ['friends_10', 'Beliebt', '10 Freunde auf Kavoron', '👥', friends, 10],
  ['age_30', 'Dabei seit 1 Monat', 'Seit einem Monat bei Kavoron', '🌱', days, 30],
  ['age_180', 'Dabei seit 6 Monaten', 'Seit einem halben Jahr bei Kavoron', '🌿', days, 180],
  ['age_365', 'Dabei seit 1 Jahr', 'Seit einem Jahr bei Kavoron', '🌳', days, 365],
  ['designer', 'Designer', 'Ein eigenes Design gespeichert', '🎨'],
  ['radio', 'Radio-DJ', 'Eine Playlist als Sender veröffentlicht', '📻'],
  ['helper', 'Helfer', 'Einen Fehler gemeldet, der behoben wurde', '🔧'],
  ['halloween', 'Halloween', 'An Halloween Musik gehört', '🎃'],
  ['xmas', 'Weihnachten', 'An Weihnachten Musik gehört', '🎄'],
  ['admin', 'Team', 'Gehört zum Team von Kavoron', '🛡️'],
  ['explorer', 'Entdecker', '100 verschiedene Künstler gehört', '🧭'],
  ['quest_10', 'Aufgabenjäger', '10 Quests geschafft', '🎯', quests, 10],
  ['quest_100', 'Questmeister', '100 Quests geschafft', '🏆', quests, 100],
  ['streak_7', 'Dranbleiber', '7 Tage hintereinander Musik gehört', '🔥', streak, 7],
  ['streak_30', 'Unaufhaltsam', '30 Tage hintereinander Musik gehört', '⚡', streak, 30],
  ['chat_100', 'Plaudertasche', '100 Nachrichten geschrieben', '💬'],
  ['onair_fan', 'On-Air-Fan', 'Bei 10 Übertragungen dabei gewesen', '📡'],
  ['dj_live', 'Live-DJ', 'Zum ersten Mal live aufgelegt', '🎚️'],
  ['dj_10h', 'Resident-DJ', '10 Stunden live aufgelegt', '🎧'],
  ['likes_100', 'Herzensbrecher', '100 Lieblingssongs', '💔', likes, 100],
  ['likes_500', 'Verliebt in Musik', '500 Lieblingssongs', '💕', likes, 500],
  ['likes_1000', 'Tausend Herzen', '1000 Lieblingssongs', '💛', likes, 1000],
  ['explorer_500', 'Weltenbummler', '500 verschiedene Künstler gehört', '🪐'],
  ['plays_1000', 'Dauerläufer', '1000 Titel zu Ende gehört', '⏩', plays, 1000],
  ['plays_10000', 'Rekordhalter', '10.000 Titel zu Ende gehört', '🥇', plays, 10_000],
  ['marathon', 'Marathon', '6 Stunden am Stück Musik gehört', '⏱️'],
  ['level_10', 'Aufsteiger', 'Quest-Level 10 erreicht', '⏫', level, 10],
  ['level_25', 'Veteran', 'Quest-Level 25 erreicht', '⭐', level, 25],
  ['level_50', 'Unsterblich', 'Quest-Level 50 erreicht', '♾️', level, 50],
  ['streak_100', 'Eiserner Wille', '100 Tage hintereinander Musik gehört', '🏋️', streak, 100],
  ['quest_500', 'Questlegende', '500 Quests geschafft', '👑', quests, 500],
  ['album_fan', 'Albumhörer', '5 Alben gestartet', '💽'],
  ['smart_fan', 'Smart-Mixer', '5-mal Smart Shuffle gestartet', '✨'],
  ['eq_fan', 'Klangtüftler', '5-mal am Klang gedreht', '🎛️'],
  ['newyear', 'Silvester', 'Zum Jahreswechsel Musik gehört', '🎆'],
  ['summer', 'Sommerhit', 'Im Hochsommer jeden Tag Musik gehört', '🍦'],
  ['valentine', 'Valentinstag', 'Am Valentinstag Musik gehört', '💌'],
  // The program has no picture of this one.
  ['beta', 'Beta-Tester', 'Kavoron schon vor dem Start ausprobiert', '🧪'],
];

/** The rarest, which the server picks for those who don't. */
const FINEST = [
  'admin',
  'hours_1000',
  'plays_10000',
  'quest_500',
  'level_25',
  'hours_500',
  'dj_10h',
  'hours_250',
  'explorer',
  'streak_7',
  'age_365',
  'night',
  'morning',
  'hours_50',
  'age_180',
  'hours_10',
  'friends_1',
];

/** The reports that earn one of the badges which only the page can see. */
const REPORTS = 5;

interface Achievements {
  record: Merits;
  /** By the kinds that the page reports. */
  reports: Map<string, number>;
  /** What stands behind the name, in order; null while the server picks. */
  chosen: string[] | null;
  readonly showcase: string[];
}

export const achievementsOf = keep((account: Account): Achievements => {
  const record = { ...newcomer, ...(records[shortName(account)] ?? invented(numberOf(account))) };
  return {
    record,
    reports: new Map(),
    chosen: null,
    get showcase() {
      const earned = badgesOf(account).flatMap((badge) => (badge.earned ? badge.id : []));
      return this.chosen ?? FINEST.filter((id) => earned.includes(id)).slice(0, 3);
    },
  };
});

/** How many tracks the account has ever heard. */
export const playsOf = (account: Account): number =>
  achievementsOf(account).record.plays + account.music.plays.length;

export function badgesOf(account: Account): BadgeEntry[] {
  const { record, reports } = achievementsOf(account);
  return rows.map(([id, name, desc, icon, measure, goal = 1]) => {
    const reported = (reports.get(id.replace('_fan', '')) ?? 0) / REPORTS;
    const share = measure ? measure(record, account) / goal : reported;
    const progress = record.others.includes(id) ? 1 : clamp(share);
    return { id, name, desc, icon, color: '#6366f1', earned: progress === 1, progress };
  });
}

export function rankOf(account: Account): NonNullable<ProfileResponse['rank']> {
  const played = achievementsOf(account).record.hours;
  const index = RANKS.findLastIndex(([from]) => played >= from);
  const [from, name, color] = RANKS[index] ?? RANKS[0];
  const [next_hours, next] = RANKS[index + 1] ?? [from, ''];
  const progress = next ? (played - from) / (next_hours - from) : 1;
  return { level: index + 1, name, color, hours: played, next, next_hours, progress };
}
