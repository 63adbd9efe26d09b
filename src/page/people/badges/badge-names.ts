/** What the badges and the ranks are called. The server says who has which. */
import { t } from '../../core/text';

export const NAMES = {
  hours_1: 'Erste Stunde',
  hours_10: '10 Stunden',
  hours_50: '50 Stunden',
  hours_100: '100 Stunden',
  hours_250: '250 Stunden',
  hours_500: '500 Stunden',
  hours_1000: '1000 Stunden',
  lib_50: 'Sammler',
  lib_250: 'Archivar',
  lib_1000: 'Musikbibliothek',
  night: 'Nachteule',
  morning: 'Frühaufsteher',
  friends_1: 'Gemeinsam',
  friends_10: 'Beliebt',
  age_30: 'Dabei seit 1 Monat',
  age_180: 'Dabei seit 6 Monaten',
  age_365: 'Dabei seit 1 Jahr',
  designer: 'Designer',
  radio: 'Radio-DJ',
  helper: 'Helfer',
  halloween: 'Halloween',
  xmas: 'Weihnachten',
  admin: 'Team',
  explorer: 'Entdecker',
  quest_10: 'Aufgabenjäger',
  quest_100: 'Questmeister',
  streak_7: 'Dranbleiber',
  streak_30: 'Unaufhaltsam',
  chat_100: 'Plaudertasche',
  onair_fan: 'On-Air-Fan',
  dj_live: 'Live-DJ',
  dj_10h: 'Resident-DJ',
  likes_100: 'Herzensbrecher',
  likes_500: 'Verliebt in Musik',
  likes_1000: 'Tausend Herzen',
  explorer_500: 'Weltenbummler',
  plays_1000: 'Dauerläufer',
  plays_10000: 'Rekordhalter',
  marathon: 'Marathon',
  level_10: 'Aufsteiger',
  level_25: 'Veteran',
  level_50: 'Unsterblich',
  streak_100: 'Eiserner Wille',
  quest_500: 'Questlegende',
  album_fan: 'Albumhörer',
  smart_fan: 'Smart-Mixer',
  eq_fan: 'Klangtüftler',
  newyear: 'Silvester',
  summer: 'Sommerhit',
  valentine: 'Valentinstag',
} as const satisfies Readonly<Record<string, string>>;

/** From the first rank. */
export const RANKS = [
  'Neuling',
  'Hörer',
  'Stammhörer',
  'Musikfan',
  'Enthusiast',
  'Melomane',
  'Audiophil',
  'Legende',
  'Ikone',
] as const;

export const rankId = (rank: number) => `rank_${rank}`;

const rankOf = (id: string) => Number(/^rank_([1-9])$/.exec(id)?.[1] ?? 0);

const isBadge = (id: string): id is keyof typeof NAMES => Object.hasOwn(NAMES, id);

export const hasPicture = (id: string) => isBadge(id) || rankOf(id) > 0;

/** `name` is what the server calls the rank. */
export const rankTitle = (rank: number, name: string = RANKS[rank - 1] ?? '') =>
  `${t('Rang')} ${rank} · ${t(name)}`;

export function badgeName(id: string): string {
  const rank = rankOf(id);
  if (rank > 0) return rankTitle(rank);
  return isBadge(id) ? t(NAMES[id]) : id;
}
