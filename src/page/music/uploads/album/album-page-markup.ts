/** The page of an album that a user has published. */
import { grouped, isolated, t, tf } from '../../../core/text';
import type { UploadRecord } from '../../../facades/music';
import { playingBars } from '../../../ui/lists/covers';
import {
  checkIcon,
  downloadIcon,
  editIcon,
  heartFilledIcon,
  heartIcon,
  moreIcon,
  playIcon,
  shuffleIcon,
} from '../../../ui/markup/icons';
import { html, type Markup } from '../../../ui/markup/markup';
import { countSongs, formatLength, uploadCover } from '../upload-display';
import type { UploadAlbumRecord } from '../upload-records';
import { albumCover } from '../upload-requests';

export const isPublic = ({ status = 'public' }: UploadRecord) => status === 'public';

const STATES: Readonly<Record<string, string>> = {
  processing: 'Wird verarbeitet',
  error: 'Fehler',
  hidden: 'Ausgeblendet',
};

export const saveButton = (isSaved: boolean): Markup =>
  html`<button type="button" class="btn secondary" data-click="save" ${isSaved && html`disabled`}>${isSaved ? checkIcon : downloadIcon}${t(isSaved ? 'In deiner Bibliothek' : 'Ganzes Album in meine Bibliothek')}</button>`;

export const likeButton = ({ liked, likes }: UploadRecord, index: number): Markup =>
  html`<button type="button" class="btn quiet small ud-like ${liked && 'on'}" data-click="like ${index}" aria-pressed="${String(liked)}" title="${t(liked ? 'Gefällt mir nicht mehr' : 'Gefällt mir')}">${liked ? heartFilledIcon : heartIcon}${likes > 0 && html`<span>${grouped(likes)}</span>`}</button>`;

function songRow(song: UploadRecord, index: number, albumArtist: string, playingId?: string): Markup {
  const { id, title, artist, status = 'public', duration } = song;
  const isPlaying = id === playingId;
  return html`<div class="row ${isPlaying && 'playing'} ${!isPublic(song) && 'ud-waits'}" data-click="song ${index}">
    <span class="row-number">${isPlaying ? playingBars : index + 1}</span>
    <span class="row-text no-i18n"><span class="row-title">${title}</span>${artist !== albumArtist && html`<span class="row-sub">${artist}</span>`}</span>
    ${!isPublic(song) && html`<span class="badge ${status === 'error' && 'error'}">${t(STATES[status] ?? status)}</span>`}
    ${likeButton(song, index)}
    <span class="time">${formatLength(duration)}</span>
    <button type="button" class="icon-btn small" data-click="menu ${index}" title="${t('Mehr')}">${moreIcon}</button></div>`;
}

export const songRows = ({ tracks = [], artist }: UploadAlbumRecord, playingId?: string): Markup =>
  html`${tracks.map((song, index) => songRow(song, index, artist, playingId))}`;

function factsLine({ artist, mine, uploader, year, count, duration }: UploadAlbumRecord): Markup {
  const name = mine
    ? html`<b class="no-i18n">${isolated(artist)}</b>`
    : html`<button type="button" class="ud-artist no-i18n" data-click="artist"><b>${isolated(artist)}</b></button> · <span class="no-i18n">@${isolated(uploader.name)}</span>`;
  const length = tf('{0} Min.', Math.round(duration / 60));
  return html`<p class="hint">${name}${year && html` · ${year}`} · ${countSongs(count)} · ${length}</p>`;
}

export function albumMarkup(album: UploadAlbumRecord): Markup {
  const { id, title, description, mine, in_library, tracks = [] } = album;
  const playable = tracks.filter(isPublic).length;
  return html`<header class="ud-album">${uploadCover(id, albumCover(album))}<div>
      <h2 class="no-i18n">${title}</h2>${factsLine(album)}
      ${description && html`<p class="ud-about no-i18n">${description}</p>`}
      <div class="line"><button type="button" class="play-btn" data-click="play" data-once title="${t('Abspielen')}" ${playable === 0 && html`disabled`}>${playIcon}</button>
        <button type="button" class="btn secondary" data-click="shuffle" data-once ${playable < 2 && html`disabled`}>${shuffleIcon}${t('Zufällig')}</button>
        ${
          mine
            ? html`<button type="button" class="btn secondary" data-click="edit">${editIcon}${t('Bearbeiten')}</button>`
            : saveButton(in_library)
        }</div></div></header>
    <div class="ud-tracks"></div>`;
}
