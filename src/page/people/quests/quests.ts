/** Daily, weekly and monthly quests with levels and frames, on a page of the settings. The server counts and credits. */
import './quests.css';
import { page, state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { serverModule } from '../../core/request';
import { onSignInChange, perUser } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { BadgeEntry, ProfileResponse } from '../../facades/people';
import { settingsPage } from '../../frame/settings/settings-pages';
import { addSection } from '../../frame/settings/settings-sections';
import { isSectionOn, openSettings } from '../../frame/settings/shown-section';
import { listOf, withList } from '../../server/replies';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { append } from '../../ui/markup/markup';
import { redraw, redrawParts } from '../../ui/markup/redraw';
import { learnBadges } from '../badges/badge-card';
import { loadFriends } from '../friends-data/friends-data';
import { type BadgeTab, badgeOverview } from './badge-overview';
import { tellBadges, tellQuests } from './quest-news';
import type { QuestPeriod, QuestStanding, QuestsResponse } from './quest-records';
import { frameButtons, levelCard, periodCards, questsMarkup, waitingView } from './quest-views';

const KEY = 'quests';
const PACE = 90_000;
const COUNTDOWN_PACE = 30_000;
/** While nobody looks at the badges, they are read this often for the notices. */
const PROFILE_PACE = 5 * 60_000;

/** A question that is never answered must not end the poll. */
const timeLimit = 15_000;
const request = serverModule('kavoron_quests');

const held = perUser(() => ({
  quests: null as QuestsResponse | null,
  problem: '',
  badges: [] as readonly BadgeEntry[],
  badgesAt: 0,
  /** The frame that is being put on. */
  frame: null as string | null,
}));

let tab: BadgeTab = 'next';

function draw(): void {
  const { quests, problem, badges, frame } = held();
  byId('kqWaiting').hidden = quests !== null;
  byId('kqPage').hidden = !quests;
  if (!quests) {
    redrawParts(byId('kqWaiting'), () => [waitingView(problem)]);
    return;
  }
  redraw(byId('kqLevel'), levelCard(quests.me));
  redrawParts(byId('kqPeriods'), () => periodCards(quests));
  byId('kqFrames').ariaBusy = String(frame !== null);
  redrawParts(byId('kqFrames'), () => frameButtons(quests.me));
  byId('kqBadgesCard').hidden = badges.length === 0;
  redrawParts(byId('kqBadges'), () => badgeOverview(badges, tab));
}

async function readBadges(): Promise<void> {
  const id = state.currentAuthUser?.id;
  if (id === undefined) return;
  const mine = held();
  mine.badgesAt = Date.now();
  const profile = await withList(request<ProfileResponse>(`/api/profile/${id}`, { timeLimit }), 'badges', {
    id: 'string',
    name: 'string',
    desc: 'string',
  });
  if (!profile.ok || mine !== held()) return;
  mine.badges = profile.badges;
  tellBadges(profile.badges);
  learnBadges(profile.badges);
}

const withFrames = (me: QuestStanding): QuestStanding => ({
  ...me,
  frames: listOf(me.frames, { id: 'string', name: 'string' }),
});
const QUEST = {
  name: 'string',
  desc: 'string',
  goal: 'number',
  have: 'number',
  progress: 'number',
  xp: 'number',
} as const;
const withQuests = (period: QuestPeriod): QuestPeriod => ({
  ...period,
  quests: listOf(period.quests, QUEST),
});

const turn = createTurns();

/** In full with the badges, which are the larger answer. */
async function load(full = false): Promise<void> {
  if (!state.currentAuthUser) return;
  const mine = held();
  const isNewest = turn();
  const reply = await request<QuestsResponse>('/api/quests', { timeLimit });
  if (!isNewest() || mine !== held()) return;
  const { ok, error, me, daily, weekly, recent, monthly } = reply;
  if (ok && me && daily && weekly) {
    mine.quests = {
      me: withFrames(me),
      recent: listOf(recent, { key: 'string', name: 'string' }),
      daily: withQuests(daily),
      weekly: withQuests(weekly),
      ...(monthly && { monthly: withQuests(monthly) }),
    };
    if (tellQuests(mine.quests)) void loadFriends();
  } else mine.problem = error || t('Fehler');

  const isShown = isSectionOn(KEY);
  if (isShown) draw();
  if (full || (isShown && mine.badgesAt === 0)) {
    await readBadges();
    draw();
  } else if (Date.now() - mine.badgesAt > PROFILE_PACE) void readBadges();
}

/** The time that is left runs; what has run out is asked for anew. */
function countDown(): void {
  draw();
  const { daily, weekly, monthly } = held().quests ?? {};
  const isOver = [daily, weekly, monthly].some((period) => period && period.ends_at * 1000 <= Date.now());
  if (isOver) void load();
}

async function chooseFrame(choice: string): Promise<void> {
  const mine = held();
  if (mine.frame !== null) return;
  mine.frame = choice;
  draw();
  const json = choice === 'auto' ? { auto: true } : { frame: choice === 'none' ? null : choice };
  const { ok, error, me } = await request<{ me: QuestStanding }>('/api/quests/frame', { json, timeLimit });
  if (mine !== held()) return;
  mine.frame = null;
  if (ok && me && mine.quests) {
    // An answer that was asked for before knows the former frame.
    turn();
    mine.quests = { ...mine.quests, me: withFrames(me) };
    void loadFriends();
  } else page.showToast(error || t('Fehler'));
  draw();
}

export function startQuests(): void {
  const section = addSection({
    key: KEY,
    title: t('Quests'),
    sub: t('Nebenbei XP, Level & Rahmen'),
    color: '#F59E0B',
    icon: '<circle cx="12" cy="12" r="9"/><circle cx="12" cy="12" r="5"/><circle cx="12" cy="12" r="1.6" fill="#fff" stroke="none"/>',
  });
  append(section, questsMarkup);
  handleActions(section, {
    retry: () => void load(true),
    frame: ({ argument }) => void chooseFrame(argument),
    tab({ argument }) {
      tab = argument as BadgeTab;
      draw();
    },
  });

  const countdown = startPoll(countDown, { every: COUNTDOWN_PACE, hidden: 'pause' });
  countdown.stop();
  settingsPage(KEY).addEventListener('shown', () => {
    countdown.resume();
    draw();
    void load(true);
  });
  settingsPage(KEY).addEventListener('hidden', countdown.stop);
  whenLoaded(() => {
    startPoll(() => load(), { every: PACE, hidden: 'pause' });
    onSignInChange(() => void load());
  });

  window.KavoronQuests = { open: () => openSettings(KEY), reload: load };
}
