/** Daily, weekly and monthly quests, which count what the account listens to. */

import type { QuestFrame } from '../../../../src/page/facades/people';
import type {
  FrameEntry,
  QuestCompletion,
  QuestEntry,
  QuestPeriod,
  QuestStanding,
} from '../../../../src/page/people/quests/quest-records';
import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account, Play } from '../../accounts';
import { achievementsOf } from '../../people/achievements';
import { frameOf } from '../../people/persona';
import { Refusal, routes } from '../../routing';
import { keep } from '../../world';

const DAY = 24 * 3_600_000;

const COUNTS = {
  minutes: (plays: readonly Play[]) => plays.reduce((sum, { durationMs }) => sum + durationMs / 60_000, 0),
  hours: (plays: readonly Play[]) => COUNTS.minutes(plays) / 60,
  tracks: (plays: readonly Play[]) => plays.length,
  artists: (plays: readonly Play[]) => new Set(plays.map(({ track }) => splitArtistTitle(track).artist)).size,
  days: (plays: readonly Play[]) => new Set(plays.map(({ at }) => dayOf(at))).size,
};

type Template = readonly [
  icon: string,
  name: string,
  tpl: string,
  count: keyof typeof COUNTS,
  goal: number,
  xp: number,
];

const PERIODS = {
  daily: {
    bonus: 30,
    quests: [
      ['🎧', 'Aufwärmrunde', 'Hör {g} Minuten Musik', 'minutes', 20, 20],
      ['🎵', 'Ganz Ohr', 'Hör {g} Titel bis zum Ende', 'tracks', 5, 25],
      ['🎤', 'Bunte Mischung', 'Hör {g} verschiedene Künstler', 'artists', 3, 30],
    ],
  },
  weekly: {
    bonus: 100,
    quests: [
      ['⏱️', 'Dauerläufer', 'Hör {g} Stunden Musik', 'hours', 2.5, 80],
      ['💿', 'Plattenstapel', 'Hör {g} Titel bis zum Ende', 'tracks', 40, 90],
      ['🧭', 'Entdecker', 'Hör {g} verschiedene Künstler', 'artists', 8, 70],
    ],
  },
  monthly: {
    bonus: 400,
    quests: [
      ['🏔️', 'Gipfelstürmer', 'Hör {g} Stunden Musik', 'hours', 12, 300],
      ['📅', 'Stammgast', 'Hör an {g} Tagen Musik', 'days', 12, 250],
      ['🎶', 'Ohne Ende', 'Hör {g} Titel bis zum Ende', 'tracks', 150, 280],
    ],
  },
} as const satisfies Record<string, { bonus: number; quests: readonly Template[] }>;
type PeriodName = keyof typeof PERIODS;

const FRAMES: readonly (readonly [id: QuestFrame, name: string, level: number])[] = [
  ['neon', 'Neon', 2],
  ['bronze', 'Bronze', 4],
  ['silver', 'Silber', 6],
  ['vinyl', 'Vinyl', 8],
  ['gold', 'Gold', 10],
  ['eq', 'Equalizer', 13],
  ['diamond', 'Diamant', 17],
  ['legend', 'Legende', 22],
];

function dayOf(time: number): number {
  return new Date(time).setHours(0, 0, 0, 0);
}

/** Today, this week from Monday on, or this month; in Unix milliseconds. */
function spanOf(period: PeriodName): [start: number, end: number] {
  const today = new Date(dayOf(Date.now()));
  const [year, month, day] = [today.getFullYear(), today.getMonth(), today.getDate()];
  const at = (months: number, date: number) => new Date(year, month + months, date).getTime();
  if (period === 'monthly') return [at(0, 1), at(1, 1)];
  const monday = day - ((today.getDay() + 6) % 7);
  return period === 'weekly' ? [at(0, monday), at(0, monday + 7)] : [at(0, day), at(0, day + 1)];
}

interface Credited extends QuestCompletion {
  at: number;
  isQuest: boolean;
}

const needOf = (level: number) => 50 + 50 * level;
const xpUpTo = (level: number): number => (level > 1 ? xpUpTo(level - 1) + needOf(level - 1) : 0);

/** It goes on from what the account's record tells of the time before. */
const ledgers = keep((account: Account) => {
  const { level, quests } = achievementsOf(account).record;
  return {
    earlierXp: xpUpTo(level),
    earlierQuests: quests,
    credited: new Map<string, Credited>(),
    /** "auto" for the best one, null for none. */
    frame: frameOf(account).worn ?? ('auto' as QuestFrame | 'auto' | null),
  };
});

function credit(account: Account, completion: QuestCompletion, isQuest = true): void {
  const { credited } = ledgers(account);
  if (!credited.has(completion.key)) credited.set(completion.key, { ...completion, isQuest, at: Date.now() });
}

function periodOf(account: Account, period: PeriodName): QuestPeriod {
  const { quests: templates, bonus } = PERIODS[period];
  const [start, end] = spanOf(period);
  const plays = account.music.plays.filter(({ at }) => at >= start);
  const quests = templates.map(([icon, name, tpl, count, goal, xp]): QuestEntry => {
    const have = Math.min(goal, Math.floor(COUNTS[count](plays) * 10) / 10);
    const claimed = have >= goal;
    if (claimed) credit(account, { key: `${period}-${start}-${name}`, icon, name, xp });
    const desc = tpl.replace('{g}', String(goal).replace('.', ','));
    return { icon, name, desc, tpl, goal, have, progress: have / goal, xp, claimed };
  });
  const claimed = quests.every((quest) => quest.claimed);
  if (claimed)
    credit(account, { key: `${period}-${start}-bonus`, icon: '🎁', name: 'Bonus', xp: bonus }, false);
  return { ends_at: end / 1000, quests, bonus: { claimed, xp: bonus } };
}

function streakOf({ music: { plays } }: Account): number {
  const days = new Set(plays.map(({ at }) => dayOf(at)));
  let streak = 0;
  for (let day = dayOf(Date.now()); days.has(day); day = dayOf(day - DAY / 2)) streak++;
  return streak;
}

function standingOf(account: Account): QuestStanding {
  const { earlierXp, earlierQuests, credited, frame: chosen } = ledgers(account);
  const completions = [...credited.values()];
  const xp = completions.reduce((sum, completion) => sum + completion.xp, earlierXp);
  let [level, into] = [1, xp];
  while (into >= needOf(level)) into -= needOf(level++);

  const frames = FRAMES.map(
    ([id, name, from]): FrameEntry => ({ id, name, level: from, unlocked: level >= from }),
  );
  const best = frames.findLast(({ unlocked }) => unlocked)?.id ?? null;
  const frame = chosen === 'auto' ? best : chosen;
  frameOf(account).worn = frame;
  const { record } = achievementsOf(account);
  record.level = level;
  record.streak = Math.max(record.streak, streakOf(account));
  record.quests = earlierQuests + completions.filter(({ isQuest }) => isQuest).length;
  return {
    level,
    progress: into / needOf(level),
    into,
    need: needOf(level),
    xp,
    streak: record.streak,
    quests_done: record.quests,
    frame,
    frame_auto: chosen === 'auto',
    frames,
  };
}

export const questRoutes = routes({
  'GET /api/quests': ({ account }) => {
    const [daily, weekly, monthly] = (['daily', 'weekly', 'monthly'] as const).map((period) =>
      periodOf(account, period),
    );
    const recent = [...ledgers(account).credited.values()]
      .filter(({ at }) => Date.now() - at < DAY)
      .map(({ key, icon, name, xp }) => ({ key, icon, name, xp }));
    return { me: standingOf(account), recent, daily, weekly, monthly };
  },

  'POST /api/quests/frame': ({ account, body }) => {
    const frame = standingOf(account).frames.find(({ id }) => id === body.text('frame'));
    if (body.text('frame') !== '' && !frame?.unlocked) throw new Refusal('Diesen Rahmen hast du noch nicht');
    ledgers(account).frame = body.flag('auto') ? 'auto' : (frame?.id ?? null);
    return { me: standingOf(account) };
  },
});
