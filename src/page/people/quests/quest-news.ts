/** Tells the user once of every quest that is done, of a new level and of new badges. */
import { page, state } from '../../core/page';
import { perUser } from '../../core/session';
import { readJson, readText, writeJson, writeText } from '../../core/storage';
import { t, tf } from '../../core/text';
import type { BadgeEntry } from '../../facades/people';
import type { QuestCompletion, QuestsResponse } from './quest-records';

const KEPT = 60;
/** From one notice to the next, so that each can be read. */
const APART = 3200;

/** Each user of the device has news of their own. */
const keyOf = (what: string) => `kavoron_${what}_${state.currentAuthUser?.id}`;

function storedList(key: string): readonly string[] | undefined {
  const list = readJson(key);
  return Array.isArray(list) ? list.map(String) : undefined;
}

/** What the user knows already; where nothing was stored, it begins with what is there now. */
const known = perUser(() => ({
  quests: storedList(keyOf('quest_seen')) ?? [],
  level: Number(readText(keyOf('quest_lv'))) || 0,
  badges: storedList(keyOf('badges_seen')),
  nextNoticeAt: 0,
}));

function tell(text: string): void {
  const mine = known();
  const now = performance.now();
  const at = Math.max(now, mine.nextNoticeAt);
  mine.nextNoticeAt = at + APART;
  setTimeout(() => mine === known() && page.showToast(text), at - now);
}

function completionText(fresh: readonly QuestCompletion[]): string {
  const xp = fresh.reduce((sum, completion) => sum + completion.xp, 0);
  const [first] = fresh;
  return fresh.length === 1 && first
    ? `${first.icon} ${tf('Quest geschafft: {0} · +{1} XP', t(first.name), xp)}`
    : `🎯 ${tf('{0} Quests geschafft · +{1} XP', fresh.length, xp)}`;
}

/** Says whether there is a new level, and perhaps a new frame with it. */
export function tellQuests({ me, recent }: QuestsResponse): boolean {
  const mine = known();
  const { quests: seen, level: former } = mine;
  const fresh = recent.filter(({ key }) => !seen.includes(key));
  if (fresh.length > 0) {
    mine.quests = [...seen, ...fresh.map(({ key }) => key)].slice(-KEPT);
    writeJson(keyOf('quest_seen'), mine.quests);
  }
  if (me.level !== former) {
    mine.level = me.level;
    writeText(keyOf('quest_lv'), String(me.level));
  }
  // On a new device all of it is old.
  if (former === 0) return false;
  if (fresh.length > 0) tell(completionText(fresh));
  if (me.level <= former) return false;
  const frame = me.frames.findLast(({ level }) => level > former && level <= me.level);
  const news = frame && ` · ${tf('Neuer Profilrahmen: {0}', t(frame.name))}`;
  tell(`⬆️ ${tf('Level {0}', me.level)}${news ?? ''}`);
  return true;
}

export function tellBadges(badges: readonly BadgeEntry[]): void {
  const mine = known();
  const former = mine.badges;
  const earned = badges.filter((badge) => badge.earned);
  mine.badges = earned.map(({ id }) => id);
  writeJson(keyOf('badges_seen'), mine.badges);
  if (!former) return;
  const fresh = earned.filter(({ id }) => !former.includes(id));
  for (const { name } of fresh.slice(0, 2)) tell(`🏅 ${tf('Neues Abzeichen: {0}', t(name))}`);
}
