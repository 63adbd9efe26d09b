/** What the page of quests shows besides the badges. */
import { state } from '../../core/page';
import { t, tf, withDecimalMark } from '../../core/text';
import type { QuestFrame } from '../../facades/people';
import { waitingNote } from '../../ui/lists/waiting';
import { html, type Markup } from '../../ui/markup/markup';
import { avatar } from '../profiles/avatar';
import { ownPicture } from '../profiles/own-picture';
import type { QuestEntry, QuestPeriod, QuestStanding, QuestsResponse } from './quest-records';

export const questsMarkup: Markup = html`
  <section class="card" id="kqWaiting"></section>
  <div class="kq-page" id="kqPage" hidden>
    <p class="hint">Quests laufen nebenbei – was du schaffst, wird automatisch gutgeschrieben.</p>
    <section class="card kq-level" id="kqLevel"></section>
    <div class="kq-periods" id="kqPeriods"></div>
    <section class="card">
      <h3 class="label">🖼️ Profilrahmen</h3>
      <p class="hint">sieht man in der Freundesliste und im Profil</p>
      <div class="kq-frames" id="kqFrames"></div>
    </section>
    <section class="card" id="kqBadgesCard"><div id="kqBadges"></div></section>
  </div>`;

export const waitingView = (problem: string): Markup =>
  state.currentAuthUser
    ? waitingNote(problem || undefined, t('Lädt …'))
    : html`<p>${t('Bitte melde dich an, um Quests zu machen.')}</p>`;

/** The ring around the level. On the dark page the vinyl frame's own black would not show. */
const RING_COLORS: Readonly<Record<QuestFrame, string>> = {
  neon: '#00E5FF',
  bronze: '#CD7F32',
  silver: '#C9D1E0',
  vinyl: '#FF3B5C',
  gold: '#FACC15',
  eq: '#A855F7',
  diamond: '#67E8F9',
  legend: '#E879F9',
};

const ownFace = (size: number, frame: QuestFrame | null): Markup =>
  avatar(state.currentAuthUser?.name ?? '', size, null, ownPicture(), frame);

export function levelCard(me: QuestStanding): Markup {
  const { level, progress, into, need, xp, streak, quests_done: done, frame } = me;
  const color = (frame && RING_COLORS[frame]) ?? 'var(--accent)';
  return html`<svg class="kq-ring" viewBox="0 0 58 58" role="img" aria-label="${tf('Level {0}', level)}" style="--ring:${color}">
      <circle cx="29" cy="29" r="25" />
      ${progress > 0 && html`<circle class="kq-arc" cx="29" cy="29" r="25" pathLength="100" stroke-dasharray="${Math.min(1, progress) * 100} 100" />`}
      <text x="29" y="29">${level}</text>
    </svg>
    <div class="kq-standing">
      <h3>${tf('Level {0}', level)}</h3>
      <p class="hint">${tf('{0} / {1} XP · {2} XP gesamt', into, need, xp)}</p>
      <p class="line wrap">
        <span class="badge ${streak > 0 && 'kq-streak'}">🔥 ${streak === 1 ? t('1 Tag Serie') : tf('{0} Tage Serie', streak)}</span>
        <span class="badge">✅ ${tf('{0} Quests geschafft', done)}</span>
      </p>
    </div>
    ${ownFace(46, frame)}`;
}

/** Such as "2 Tage 5 Std.", "3 Std. 12 Min." or "7 Min.". */
export function timeLeft(endsAt: number, now = Date.now() / 1000): string {
  const minutes = Math.floor(Math.max(0, endsAt - now) / 60);
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (days === 1) return tf('1 Tag {0} Std.', hours % 24);
  if (days > 1) return tf('{0} Tage {1} Std.', days, hours % 24);
  return hours > 0 ? tf('{0} Std. {1} Min.', hours, minutes % 60) : tf('{0} Min.', minutes);
}

const numberText = (value: number) => withDecimalMark(String(Math.round(value * 10) / 10));

function unitOf({ desc }: QuestEntry): string {
  if (desc.includes('Minuten')) return t('Min.');
  return desc.includes('Stunden') ? t('Std.') : '';
}

interface Row {
  icon: string;
  name: string;
  text: string;
  /** From 0 to 1. */
  progress: number;
  count: string;
  xp: number;
  done: boolean;
}

const rowView = ({ icon, name, text, progress, count, xp, done }: Row, extraClass = ''): Markup =>
  html`<li class="kq-quest ${extraClass} ${done && 'done'}">
    <span class="kq-icon" aria-hidden="true">${icon}</span>
    <div class="kq-what">
      <b class="cut">${name}</b><span class="hint">${text}</span>
      <div class="progress" style="--at:${Math.min(1, progress)}"></div>
    </div>
    <div class="kq-count no-i18n">${done ? html`<b>✓ +${xp}</b>` : html`<b>${count}</b><small>+${xp} XP</small>`}</div>
  </li>`;

function questRow(quest: QuestEntry): Markup {
  const { icon, name, desc, tpl, goal, have, progress, xp, claimed } = quest;
  return rowView({
    icon,
    name: t(name),
    progress,
    xp,
    done: claimed,
    text: tpl ? t(tpl).replace('{g}', numberText(goal)) : t(desc),
    count: `${numberText(have)}/${numberText(goal)} ${unitOf(quest)}`,
  });
}

function periodCard(
  title: string,
  period: QuestPeriod,
  bonusName: string,
  bonusText: string,
  extraClass = '',
) {
  const { quests, bonus, ends_at: endsAt } = period;
  const done = quests.filter(({ claimed }) => claimed).length;
  const share = { progress: done / quests.length, count: `${done}/${quests.length}` };
  return html`<section class="card ${extraClass}">
    <div class="line kq-head"><h3 class="label">${title}</h3>
      <span class="time push">${t('neu in')} <span class="no-i18n">${timeLeft(endsAt)}</span></span></div>
    <ul>${quests.map(questRow)}${rowView(
      { icon: '🎁', name: bonusName, text: bonusText, ...share, xp: bonus.xp, done: bonus.claimed },
      'kq-bonus',
    )}</ul>
  </section>`;
}

export const periodCards = ({ daily, weekly, monthly }: QuestsResponse): Markup[] => [
  periodCard(`☀️ ${t('Heute')}`, daily, t('Tages-Bonus'), t('Schaff alle Quests von heute')),
  periodCard(`📅 ${t('Diese Woche')}`, weekly, t('Wochen-Bonus'), t('Schaff alle Quests dieser Woche')),
  ...(monthly
    ? [
        periodCard(
          `🏔️ ${t('Monats-Challenge')}`,
          monthly,
          t('Monats-Bonus'),
          t('Schaff alle Quests dieses Monats'),
          'kq-month',
        ),
      ]
    : []),
];

export function frameButtons({ frame: shown, frame_auto: isAuto, frames }: QuestStanding): Markup[] {
  const button = (
    choice: string,
    isOn: boolean,
    frame: QuestFrame | null,
    name: string,
    line: string,
    locked = false,
  ) =>
    html`<button type="button" class="kq-frame ${isOn && 'on'}" data-click="frame ${choice}" aria-pressed="${String(isOn)}" ${locked && html`disabled`}>
      ${ownFace(40, frame)}<b>${name}</b><small>${line}</small></button>`;
  return [
    button('auto', isAuto, isAuto ? shown : null, t('Automatisch'), t('der beste')),
    button('none', !isAuto && !shown, null, t('Keiner'), ''),
    ...frames.map(({ id, name, level, unlocked }) =>
      button(id, !isAuto && shown === id, id, t(name), unlocked ? '✓' : tf('ab Level {0}', level), !unlocked),
    ),
  ];
}
