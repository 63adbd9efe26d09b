/** All badges with how far the user is, by groups. */
import { t } from '../../core/text';
import type { BadgeEntry } from '../../facades/people';
import { html, type Markup } from '../../ui/markup/markup';
import { badgeCount, badgeGoals } from '../badges/badge-goals';
import { badgePicture } from '../badges/badge-pictures';

/** A badge belongs to the first group with a beginning of its id. */
const GROUPS = {
  hear: ['🎧', 'Hören', /^(hours_|plays_|marathon|night|morning|explorer)/],
  collect: ['❤️', 'Sammeln', /^(likes_|lib_|album_fan|smart_fan|eq_fan)/],
  quests: ['🎯', 'Quests & Level', /^(quest_|streak_|level_)/],
  people: ['👥', 'Gemeinsam', /^(friends_|chat_|onair_|dj_|radio|designer|helper)/],
  seasons: ['📅', 'Treue & Saison', /^(age_|halloween|xmas|newyear|summer|valentine)/],
} as const;
type Group = keyof typeof GROUPS;

export type BadgeTab = 'next' | 'all' | 'earned' | Group;

const isGroup = (tab: BadgeTab): tab is Group => Object.hasOwn(GROUPS, tab);
const groupOf = ({ id }: BadgeEntry) => Object.values(GROUPS).find(([, , ids]) => ids.test(id));

/** These come with the calendar, not with what one does. */
const SEASONAL = ['halloween', 'xmas', 'newyear', 'summer', 'valentine'];
const NEXT = 4;

/** Equal ones keep the server's order. */
const byProgress = (one: BadgeEntry, other: BadgeEntry) =>
  Number(other.earned) - Number(one.earned) || other.progress - one.progress;

export function badgesOf(badges: readonly BadgeEntry[], tab: BadgeTab): BadgeEntry[] {
  const sorted = badges.toSorted(byProgress);
  if (tab === 'next') {
    return sorted.filter(({ id, earned }) => !earned && !SEASONAL.includes(id)).slice(0, NEXT);
  }
  if (tab === 'earned') return sorted.filter(({ earned }) => earned);
  return isGroup(tab) ? sorted.filter((badge) => groupOf(badge) === GROUPS[tab]) : sorted;
}

function badgeRow({ id, name, desc, earned, progress }: BadgeEntry, size: number): Markup {
  return html`<li class="kq-badge ${earned && 'earned'}" title="${t(desc)}">
    <span class="kq-picture" style="width:${size}px">${badgePicture(id, size)}</span>
    <div class="kq-what">
      <b class="cut">${t(name)}</b><span class="hint cut">${t(desc)}</span>
      ${!earned && html`<div class="progress" style="--at:${Math.min(1, progress)}"></div>`}
    </div>
    <small class="no-i18n">${earned ? '✓' : `${Math.floor(progress * 100)} %`}</small>
  </li>`;
}

export function badgeOverview(all: readonly BadgeEntry[], chosen: BadgeTab): Markup[] {
  const badges = badgeGoals(all);
  const earned = badges.filter((badge) => badge.earned).length;
  const tabs: readonly (readonly [BadgeTab, string])[] = [
    ['next', `⏳ ${t('Fast geschafft')}`],
    ['all', t('Alle Abzeichen')],
    ['earned', `✓ ${t('Freigeschaltet')}`],
    ...Object.entries(GROUPS).map(([key, [icon, name]]) => [key as Group, `${icon} ${t(name)}`] as const),
  ];
  const shown = badgesOf(badges, chosen);
  return [
    html`<div class="line kq-head"><h3 class="label">🏅 ${t('Abzeichen')}</h3><span class="time push no-i18n">${badgeCount(all)}</span></div>`,
    html`<div class="progress" style="--at:${earned / Math.max(1, badges.length)}"></div>`,
    html`<div class="kq-tabs">${tabs.map(
      ([key, text]) =>
        html`<button type="button" class="chip ${key === chosen && 'on'}" aria-pressed="${String(key === chosen)}" data-click="tab ${key}">${text}</button>`,
    )}</div>`,
    chosen === 'next' && shown.length === 0
      ? html`<p class="hint">${t('Alles freigeschaltet – stark! 🎉')}</p>`
      : html`<ul class="kq-badges ${chosen === 'next' && 'large'}">${shown.map((badge) => badgeRow(badge, chosen === 'next' ? 44 : 34))}</ul>`,
  ];
}
