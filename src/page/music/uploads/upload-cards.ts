/** The cards of uploaded songs and albums on the home view. */

import { grouped, isolated, joinFacts, t } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { heartFilledIcon, heartIcon, moreIcon, pauseIcon, playIcon, uploadIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { shelfBars } from '../home/shelves';
import { countSongs, formatLength, kindLabel, uploadCover } from './upload-display';
import type { UploadAlbumRecord } from './upload-records';
import { albumCover, songCover } from './upload-requests';

/** Seconds in which a song counts as new. */
const NEW = 3 * 86_400;

const isNew = ({ created }: UploadRecord) => Date.now() / 1000 - created < NEW;

const byWhom = ({ mine, uploader }: Pick<UploadRecord, 'mine' | 'uploader'>) =>
  mine ? t('Von dir') : `@${isolated(uploader.name)}`;

/** Stands behind the uploader's name; it alone changes with a like. */
export const likeButton = ({ liked, likes }: UploadRecord, index: number): Markup =>
  html`<button type="button" class="uc-like ${liked && 'on'}" tabindex="-1" data-click="like ${index}" aria-pressed="${String(liked)}" aria-label="${t('Gefällt mir')}" title="${t('Gefällt mir')}">${liked ? heartFilledIcon : heartIcon}${likes > 0 && grouped(likes)}</button>`;

export function songCard(song: UploadRecord, index: number): Markup {
  const { id, title, artist, genre, description, duration, mine, uploader } = song;
  const uploaderTip = mine ? undefined : `${t('Hochgeladen von')} ${isolated(uploader.name)}`;
  const onCover = html`${isNew(song) && html`<span class="uc-tag">${t('NEU')}</span>`}${shelfBars}
    <span class="uc-tag uc-low">${formatLength(duration)}</span>
    <button type="button" class="play-btn" tabindex="-1" data-click="play ${index}" title="${t('Abspielen')}">${playIcon}${pauseIcon}</button>`;
  return html`<div class="tile no-i18n uc-song" role="group" tabindex="-1" data-song="${id}" data-click="play ${index}" data-contextmenu="menu ${index}" aria-label="${joinFacts(title, artist)}">
    <span title="${description}">${uploadCover(id, songCover(song), onCover)}</span>
    <span class="uc-text"><span class="row-title" title="${title}">${title}</span><span class="row-sub">${joinFacts(artist, genre && t(genre))}</span></span>
    <span class="uc-meta"><button type="button" class="uc-by" tabindex="-1" data-click="uploader ${index}" title="${uploaderTip}">${byWhom(song)}</button>
      <span>${likeButton(song, index)}</span>
      <button type="button" class="icon-btn small" tabindex="-1" data-click="menu ${index}" title="${t('Mehr')}">${moreIcon}</button></span>
  </div>`;
}

export function albumCard(album: UploadAlbumRecord, index: number): Markup {
  const { id, title, artist, year, kind, count } = album;
  const onCover = html`<span class="uc-tag">${kindLabel(kind)}</span><span class="uc-tag uc-low">${countSongs(count)}</span>`;
  return html`<div class="tile no-i18n uc-album" role="button" tabindex="-1" data-click="album ${index}">
    ${uploadCover(id, albumCover(album), onCover)}
    <span class="row-title" title="${title}">${title}</span><span class="row-sub">${joinFacts(artist, year)}</span><span class="row-sub">${byWhom(album)}</span>
  </div>`;
}

/** Leads to the upload, in front of the songs. */
export const uploadCard = () => html`<div class="tile uc-new" role="button" tabindex="-1" data-click="upload">
  <span class="cover">${uploadIcon}</span>
  <b>${t('Dein Song hier')}</b><span class="row-sub">${t('Lade eigene Musik hoch – alle Kavoron-Nutzer hören sie.')}</span>
</div>`;
