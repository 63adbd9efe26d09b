/** Parts that the profile card, the own card and the editor share. */
import { clamp } from '../../../shared/clamp';
import { API_BASE, route } from '../../core/request';
import { authToken } from '../../core/session';
import { grouped, pageLanguage, t, tf } from '../../core/text';
import type { BadgeEntry } from '../../facades/people';
import { playlistTitle } from '../../music/library/likes';
import { noteIcon, playIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { learnBadges } from '../badges/badge-card';
import { badgeCount } from '../badges/badge-goals';
import { hasPicture, rankId } from '../badges/badge-names';
import { badgePicture } from '../badges/badge-pictures';
import { pictureAddress } from './avatar';
import type { Profile } from './profile-data';

/** Colours from the server stand in styles, so nothing else may come along. */
export const isColor = (text: string | null | undefined): text is string => /^#[\da-f]{6}$/i.test(text ?? '');

const color = (text: string | null | undefined, other: string) => (isColor(text) ? text : other);

const share = (progress: number | undefined) => Math.round(clamp(progress || 0) * 100) / 100;

type BannerLook = Pick<Profile, 'banner' | 'c1' | 'c2'>;

/** A picture that can't be loaded leaves the colours. */
export function bannerMarkup({ banner, c1, c2 }: BannerLook = {}): Markup {
  const picture = pictureAddress(banner);
  return html`<div class="pf-banner" style="--c1:${color(c1, 'var(--accent)')};--c2:${color(c2, '#7c3aed')}">${
    picture && html`<img class="kf-pic" src="${picture}" alt="" loading="lazy" draggable="false" />`
  }</div>`;
}

/** "Mai 2024", where the user is; empty for what is no time. */
export function monthOf(createdAt: string | null | undefined): string {
  const time = new Date(`${(createdAt ?? '').replace(' ', 'T')}Z`);
  return Number.isNaN(time.getTime())
    ? ''
    : time.toLocaleDateString(pageLanguage(), { month: 'long', year: 'numeric' });
}

export function rankBlock({ rank }: Profile): Markup | undefined {
  if (!rank) return undefined;
  const { level, name, hours, next, next_hours, progress } = rank;
  const full = (value: number) => grouped(Math.floor(value || 0));
  return html`<div class="pf-rank" style="--rank:${color(rank.color, 'var(--accent)')}">
    ${badgePicture(rankId(level), 34, t(name))}
    <div>
      <div class="pf-rank-line">
        <span class="pf-pill"><span class="no-i18n">Lv. ${level} · </span><span>${t(name)}</span></span>
        <span class="pf-rank-facts">${
          next
            ? html`<bdi class="no-i18n">${full(hours)} / ${full(next_hours)} ${t('Std')}</bdi><span> · </span><span>${t('nächster Rang:')}</span> <b>${t(next)}</b>`
            : html`<bdi class="no-i18n">${full(hours)} ${t('Std')}</bdi><span> · </span><span>${t('höchster Rang')}</span>`
        }</span>
      </div>
      <div class="progress" style="--at:${share(progress)}"></div>
    </div>
  </div>`;
}

/** An id that the page has no picture of shows the server's emoji. */
export function badgeMarkup(badge: BadgeEntry, size: number, tip: string): Markup {
  return hasPicture(badge.id)
    ? badgePicture(badge.id, size, tip)
    : html`<span class="pf-emoji" style="--tint:${color(badge.color, 'var(--accent)')};--size:${size - 2}px" title="${tip}">${badge.icon}</span>`;
}

/** `counts` adds a chip that leads to all badges. */
export function badgeRow({ badges = [] }: Profile, most = 12, counts = false): Markup | undefined {
  if (badges.length === 0) return undefined;
  learnBadges(badges);
  const earned = badges.filter((badge) => badge.earned);
  return html`<div class="pf-badges">
    ${earned.slice(0, most).map((badge) => badgeMarkup(badge, 32, t(badge.name)))}
    ${counts && html`<button type="button" class="chip no-i18n" data-click="allBadges" title="${t('Alle Abzeichen')}">${badgeCount(badges)}</button>`}
    ${earned.length === 0 && !counts && html`<span class="hint">${t('Noch keine')}</span>`}
  </div>`;
}

export function playlistsMarkup(ownerId: number, { playlists = [], mine }: Profile): Markup | undefined {
  if (playlists.length === 0) {
    return mine
      ? html`<h4>${t('Öffentliche Playlisten')}</h4>
        <p class="hint">${t('Noch keine. Öffne eine Playlist und schalte „Als Sender veröffentlichen“ ein – dann sehen deine Freunde sie hier.')}</p>`
      : undefined;
  }
  const coverOf = (track: string) =>
    `${API_BASE}${route`/api/radio/community/art/${ownerId}/${track}`}${route`?token=${authToken()}`}`;
  return html`<h4><span>${t('Öffentliche Playlisten')}</span><span class="no-i18n"> · ${playlists.length}</span></h4>
    <div class="pf-lists">${playlists.map(
      ({
        name,
        count,
        first,
      }) => html`<button type="button" class="row" data-click="play ${route`${name}`}" title="${t('Abspielen')}">
        <span class="cover">${noteIcon}${first && html`<img class="kf-pic" src="${coverOf(first)}" alt="" loading="lazy" />`}</span>
        <span class="row-text"><span class="row-title no-i18n">${playlistTitle(name)}</span><span class="row-sub">${tf('{0} Titel', count)}</span></span>
        ${playIcon}
      </button>`,
    )}</div>`;
}
