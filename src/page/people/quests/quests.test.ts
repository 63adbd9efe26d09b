// @vitest-environment happy-dom
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { answerWith, openEmptyPage } from '../../../../test/page';
import { page, provide } from '../../core/page';
import { setAuthUser } from '../../core/session';
import { startLoaded } from '../../core/started';
import type { BadgeEntry } from '../../facades/people';
import { byId } from '../../ui/markup/elements';
import { badgesOf } from './badge-overview';
import type { QuestPeriod, QuestStanding } from './quest-records';
import { timeLeft } from './quest-views';

const completion = (key: string, xp: number) => ({ key, icon: '🎧', name: `Quest ${key}`, xp });
const frames: QuestStanding['frames'] = [
  { id: 'neon', name: 'Neon', level: 5, unlocked: false },
  { id: 'bronze', name: 'Bronze', level: 6, unlocked: false },
];
const standing: QuestStanding = {
  level: 4,
  progress: 0.5,
  into: 50,
  need: 100,
  xp: 450,
  streak: 1,
  quests_done: 3,
  frame: null,
  frame_auto: true,
  frames,
};
const period: QuestPeriod = {
  ends_at: Date.now() / 1000 + 3600,
  quests: [
    {
      icon: '⏱️',
      name: '<b>Lauf</b>',
      desc: 'Hör 2,5 Stunden Musik',
      tpl: 'Hör {g} Stunden Musik',
      goal: 2.5,
      have: 1.5,
      progress: 0.6,
      xp: 80,
      claimed: false,
    },
  ],
  bonus: { claimed: false, xp: 30 },
};
const badge = (id: string, progress: number): BadgeEntry => ({
  id,
  name: id,
  desc: '',
  icon: '🏅',
  color: '',
  earned: progress === 1,
  progress,
});

let answers: Record<string, object>;
const questsAre = (level: number, ...recent: object[]) => {
  answers['/api/quests'] = { ok: true, me: { ...standing, level }, recent, daily: period, weekly: period };
};
const badgesAre = (...badges: BadgeEntry[]) => {
  answers['/api/profile/1'] = answers['/api/profile/2'] = { ok: true, badges };
};
const reload = (full = false) => window.KavoronQuests?.reload(full);
const textOf = (id: string) => byId(id).textContent?.replace(/\s+/g, ' ').trim();

/** What the user is told within the next seconds. */
async function news(): Promise<string[]> {
  await vi.advanceTimersByTimeAsync(15_000);
  const told = vi.mocked(page.showToast).mock.calls.flat();
  vi.mocked(page.showToast).mockClear();
  return told;
}

const signIn = (id: number) => setAuthUser({ id, name: `Nutzer ${id}`, email: '' });

beforeAll(async () => {
  openEmptyPage();
  await import('../../modules');
  const { startSettingsWindow } = await import('../../frame/settings/settings-window');
  const { startQuests } = await import('./quests');
  startSettingsWindow();
  startQuests();
  startLoaded();
});

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] });
  localStorage.clear();
  answers = {};
  questsAre(4, completion('old', 10));
  badgesAre(badge('night', 1));
  provide(page, {
    showToast: vi.fn(),
    request: answerWith((path) => answers[path] ?? { ok: false, error: 'Fehlt' }),
  });
  setAuthUser(null);
  signIn(1);
  await reload(true);
  return () => vi.useRealTimers();
});

it('tells nothing of what was there before this device, and of each new thing once', async () => {
  expect(await news()).toEqual([]);
  questsAre(4, completion('old', 10), completion('a', 20));
  await reload();
  await reload();
  expect(await news()).toEqual(['🎧 Quest geschafft: Quest a · +20 XP']);

  questsAre(6, completion('b', 20), completion('c', 50));
  badgesAre(badge('night', 1), badge('radio', 1), badge('helper', 1), badge('designer', 1));
  await reload(true);
  expect(await news()).toEqual([
    '🎯 2 Quests geschafft · +70 XP',
    '⬆️ Level 6 · Neuer Profilrahmen: Bronze',
    '🏅 Neues Abzeichen: radio',
    '🏅 Neues Abzeichen: helper',
  ]);
});

it('keeps the news of each user apart, also over a restart', async () => {
  signIn(2);
  await reload(true);
  expect(await news()).toEqual([]);
  questsAre(5, completion('old', 10));
  await reload();
  expect(await news()).toEqual(['⬆️ Level 5 · Neuer Profilrahmen: Neon']);
  signIn(1);
  await reload();
  expect(await news()).toEqual(['⬆️ Level 5 · Neuer Profilrahmen: Neon']);
});

it('shows why there are no quests, and then the last good ones through every failure', async () => {
  signIn(2);
  answers['/api/quests'] = { ok: false, httpStatus: 404 };
  window.KavoronQuests?.open();
  await vi.waitFor(() => expect(textOf('kqWaiting')).toContain('Server-Update nötig (kavoron_quests)'));
  questsAre(4);
  await reload();
  answers['/api/quests'] = { ok: false, error: 'Kaputt' };
  await reload();
  expect(byId('kqWaiting').hidden).toBe(true);
  expect(textOf('kqPeriods')).toContain('<b>Lauf</b>Hör 2,5 Stunden Musik 1,5/2,5 Std.+80 XP');
});

it('puts a frame on only when the server agrees', async () => {
  answers['/api/quests'] = {
    ...answers['/api/quests'],
    me: { ...standing, frames: frames.map((frame) => ({ ...frame, unlocked: frame.id === 'neon' })) },
  };
  window.KavoronQuests?.open();
  await reload(true);
  const frame = (id: string) =>
    byId('kqFrames').querySelector<HTMLButtonElement>(`[data-click="frame ${id}"]`);
  expect([frame('neon')?.disabled, frame('bronze')?.disabled]).toEqual([false, true]);
  frame('neon')?.click();
  await vi.waitFor(() => expect(page.showToast).toHaveBeenCalledWith('Fehlt'));
  expect(frame('auto')?.getAttribute('aria-pressed')).toBe('true');
  answers['/api/quests/frame'] = { ok: true, me: { ...standing, frame: 'neon', frame_auto: false } };
  frame('neon')?.click();
  await vi.waitFor(() => expect(frame('neon')?.getAttribute('aria-pressed')).toBe('true'));
});

it.each([
  [-5, '0 Min.'],
  [7 * 60 + 59, '7 Min.'],
  [3 * 3600 + 12 * 60, '3 Std. 12 Min.'],
  [29 * 3600, '1 Tag 5 Std.'],
  [53 * 3600, '2 Tage 5 Std.'],
])('writes %i seconds as "%s"', (seconds, text) => {
  expect(timeLeft(1000 + seconds, 1000)).toBe(text);
});

it('sorts badges into their tabs', () => {
  const badges = [
    badge('xmas', 0.9),
    badge('hours_10', 1),
    badge('hours_100', 0.2),
    badge('plays_10', 0.4),
    badge('plays_50', 0.4),
    badge('likes_10', 0.3),
    badge('admin', 1),
    badge('radio', 0),
  ];
  const ids = (tab: Parameters<typeof badgesOf>[1]) => badgesOf(badges, tab).map(({ id }) => id);
  expect([ids('next'), ids('earned'), ids('hear'), ids('seasons')]).toEqual([
    ['plays_10', 'plays_50', 'likes_10', 'hours_100'],
    ['hours_10', 'admin'],
    ['hours_10', 'plays_10', 'plays_50', 'hours_100'],
    ['xmas'],
  ]);
});

it('shows the other quests when one has no description', async () => {
  const [quest] = period.quests;
  const daily = { ...period, quests: [{ name: 'Kaputt' }, quest] };
  answers['/api/quests'] = { ...answers['/api/quests'], daily };
  window.KavoronQuests?.open();
  await reload();
  const names = [...byId('kqPeriods').querySelectorAll('.kq-quest:not(.kq-bonus) b.cut')];
  expect(names.map(({ textContent }) => textContent)).toEqual(['<b>Lauf</b>', '<b>Lauf</b>']);
});
