/** What an account has heard in a year: a share of all that it ever heard, and what programs report meanwhile. */

import { clamp } from '../../../src/shared/clamp';
import { splitArtistTitle } from '../../../src/shared/track-name';
import type { Account, Play } from '../accounts';
import type { World } from '../world';
import { achievementsOf } from './achievements';
import { friendsOf } from './friends';

/**
 * The share of a year that has passed never falls below two of these once the year has begun.
 */
const DAY = 86_400_000;
const MINUTE = 60_000;
/**
 * Turns the hours on record into a number of plays, at four minutes a song.
 */
const SONGS_AN_HOUR = 15;
/**
 * Read with the same month index as SEASONS, so both lists have to keep twelve entries in calendar
 * order.
 */
const MONTHS = 'Januar Februar März April Mai Juni Juli August September Oktober November Dezember'.split(
  ' ',
);
/** Summer and the time before Christmas are the loudest. */
const SEASONS = [5, 4, 6, 6, 8, 11, 13, 12, 8, 7, 8, 10];
/**
 * Picked by account id and not by listening, so the texts need not agree with the figures beside
 * them.
 */
const PERSONAS = [
  [
    '🌙',
    'Nachteule',
    'Wenn andere schlafen, drehst du erst richtig auf. Die meisten Songs liefen nach 22 Uhr.',
  ],
  [
    '🧭',
    'Entdeckerin',
    'Kaum ein Tag ohne etwas Neues: Du hörst weiter, wo andere bei ihren Lieblingen bleiben.',
  ],
  ['🔁', 'Treue Seele', 'Was dir gefällt, bleibt. Deine Lieblingssongs kennst du Ton für Ton.'],
  ['🌅', 'Frühstarter', 'Musik vor dem ersten Kaffee: Deine beste Hörzeit liegt vor neun Uhr.'],
] as const;

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** How much of the year has passed, from 0 to 1; never quite nothing once it has begun. */
function passed(year: number): number {
  // Both ends are in UTC, and their distance makes a leap year a day longer without a special
  // case.
  const [from, to] = [Date.UTC(year, 0, 1), Date.UTC(year + 1, 0, 1)];
  // On 1 January this gives 2 / 365, about 0.005, so that yearOf has at least one whole day to
  // divide by. A past year is held at 1, and a year to come gives 0.
  return Date.now() < from ? 0 : Math.min(1, Math.max(2 * DAY, Date.now() - from) / (to - from));
}

/**
 * Minutes stay fractions here and are rounded where they are summed up, in artistsOf and yearOf.
 */
interface Heard {
  track: string;
  plays: number;
  minutes: number;
}

/** The library's tracks, each heard less than the one before, and the plays of these days. */
function heardIn(account: Account, year: number): Heard[] {
  // The yearly figures are derived from the account's overall record, and an account that began
  // after the asked year gets no share of it.
  const { record } = achievementsOf(account);
  const begun = Number(record.since.slice(0, 4)) <= year;
  const tracks = [...account.music.library.values()].slice(0, 60);
  const weights = tracks.map((_, index) => 1 / (index + 2));
  // Scales the weights so that the plays add up to the wanted total. Ten hours make 150 plays;
  // three tracks weigh 1/2, 1/3 and 1/4, together 1.083, so a full year gives 69, 46 and 35. The
  // total stops growing at 6000 plays, or 400 hours, and the 1 avoids a division by zero for an
  // empty library.
  const all = begun ? (Math.min(record.hours * SONGS_AN_HOUR, 6000) * passed(year)) / (sum(weights) || 1) : 0;
  const heard = new Map<string, Heard>();
  const add = (track: string, plays: number, minutes: number) => {
    // Entries merge by track name, so a reported play adds to the library's share of the same
    // track.
    const known = heard.get(track) ?? { track, plays: 0, minutes: 0 };
    heard.set(track, { track, plays: known.plays + plays, minutes: known.minutes + minutes });
  };
  for (const [index, { name, duration_s }] of tracks.entries()) {
    const plays = Math.round(all * (weights[index] ?? 0));
    // A track whose share rounds to zero is left out, so a quiet account may list fewer tracks
    // than its library holds.
    if (plays > 0) add(name, plays, (plays * duration_s) / 60);
  }
  const isInYear = ({ at }: Play) => new Date(at).getFullYear() === year;
  for (const { track, durationMs } of account.music.plays.filter(isInYear))
    add(track, 1, durationMs / MINUTE);
  return [...heard.values()].toSorted((one, other) => other.plays - one.plays);
}

function artistsOf(heard: readonly Heard[]) {
  const artists = new Map<string, { artist: string; plays: number; minutes: number }>();
  for (const { track, plays, minutes } of heard) {
    const { artist } = splitArtistTitle(track);
    const known = artists.get(artist) ?? { artist, plays: 0, minutes: 0 };
    artists.set(artist, { artist, plays: known.plays + plays, minutes: Math.round(known.minutes + minutes) });
  }
  // Tracks without an artist in their name gather under the empty key, which must not count as an
  // artist.
  artists.delete('');
  return [...artists.values()].toSorted((one, other) => other.plays - one.plays);
}

/** The year's minutes by month, as far as it has come. */
function monthsOf(year: number, minutes: number): number[] {
  const isThisYear = year === new Date().getFullYear();
  // Months still to come weigh nothing, so the minutes spread over those begun. In February 90
  // minutes split 5 to 4, into 50 and 40.
  const weights = SEASONS.map((weight, month) => (isThisYear && month > new Date().getMonth() ? 0 : weight));
  return weights.map((weight) => Math.round((minutes * weight) / sum(weights)));
}

/** All who hear music on this server, most of whom nobody meets. */
const LISTENERS = 400;

/** The place among them, in per cent. */
function rankIn(world: World, account: Account): number {
  const hoursOf = (other: Account) => achievementsOf(other).record.hours;
  // Accounts with equal hours don't push each other down. Six ahead give 1.5, rounded to 2 per
  // cent, and the first place shows 1 instead of 0.
  const before = world.accounts.filter((other) => hoursOf(other) > hoursOf(account)).length;
  return Math.max(1, Math.round((100 * before) / LISTENERS));
}

export function yearOf(world: World, account: Account, year: number) {
  const heard = heardIn(account, year);
  const artists = artistsOf(heard);
  const minutes = Math.round(sum(heard.map((each) => each.minutes)));
  const months = monthsOf(year, minutes);
  // The earliest month wins a tie, and a year without minutes names January.
  const best = months.indexOf(Math.max(...months));
  const { level, streak, quests } = achievementsOf(account).record;
  const days = Math.ceil(365 * passed(year));
  const [icon, title, text] = PERSONAS[account.id % PERSONAS.length] ?? PERSONAS[0];
  // The list is sorted by plays, so its last entry is the least heard track. It is undefined when
  // nothing was heard, and then top_day and first_track are missing from the answer.
  const [first] = heard.toReversed();
  // Scales a full year's figure to the part that has passed, so 1240 messages become 620 at half
  // time, and none if nothing was heard.
  const count = (most: number) => (heard.length > 0 ? Math.round(most * passed(year)) : 0);
  // A day has 1440 minutes, so dividing by 144, rounding and dividing by 10 leaves one decimal:
  // 2160 minutes are 1.5 days. The streak can't exceed the days passed, and the top day is set at
  // three times the daily average.
  return {
    year,
    partial: passed(year) < 1,
    name: account.name,
    plays: sum(heard.map(({ plays }) => plays)),
    minutes,
    hours: Math.round(minutes / 60),
    days_equiv: Math.round(minutes / 144) / 10,
    unique_artists: artists.length,
    top_artists: artists.slice(0, 5),
    top_tracks: heard.slice(0, 5).map(({ track, plays }) => ({ ...splitArtistTitle(track), plays })),
    persona: { icon, title, text },
    months,
    top_month: MONTHS[best],
    top_month_minutes: months[best],
    streak_days: Math.min(streak, days),
    active_days: clamp(Math.round(days * 0.8), 1, days),
    ...(first && {
      top_day: { date: `14. ${MONTHS[best]}`, minutes: Math.round((minutes / days) * 3) },
      first_track: { title: splitArtistTitle(first.track).title },
    }),
    level,
    quests: count(quests),
    downloads: count(account.music.library.size),
    onair_minutes: count(95),
    friends: friendsOf(world, account).length,
    chat_messages: count(1240),
    uploads: count(3),
    rank_pct: heard.length > 0 ? rankIn(world, account) : 0,
  };
}
