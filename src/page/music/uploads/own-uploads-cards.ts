/** What the settings show of the own songs and albums. */
import './own-uploads.css';
import { grouped, joinFacts, t, tf } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { editIcon, plusIcon, trashIcon, uploadIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { countSongs, formatSize, kindLabel, uploadCover } from './upload-display';
import type { OwnUploads, UploadAlbumRecord } from './upload-records';
import { albumCover, songCover } from './upload-requests';

const BLOCKED = 'Du kannst gerade keine Songs hochladen – bitte wende dich an den Support';

export function storageCard({ items, used, quota, blocked }: OwnUploads): Markup {
  const share = Math.min(1, Math.round((used / quota) * 100) / 100 || 0);
  return html`<section class="card uo-storage">
    <div><b>${t('Deine Musik für alle')}</b>
      <p class="hint">${t('Lade eigene Songs hoch – sie erscheinen sofort bei allen Kavoron-Nutzern auf der Startseite.')}</p></div>
    <button type="button" class="btn" data-click="upload" ${blocked && html`disabled`}>${uploadIcon}${t('Song hochladen')}</button>
    ${blocked && html`<p class="hint error">${t(BLOCKED)}</p>`}
    <div class="progress" style="--at:${share}"></div>
    <p class="hint">${tf('{0} von {1} belegt', formatSize(used), formatSize(quota))} · ${countSongs(items.length)}</p>
  </section>`;
}

const editButton = (action: string, index: number) =>
  html`<button type="button" class="btn secondary small" data-click="${action} ${index}">${editIcon}${t('Bearbeiten')}</button>`;
const deleteButton = (action: string, index: number) =>
  html`<button type="button" class="icon-btn" data-click="${action} ${index}" title="${t('Löschen')}">${trashIcon}</button>`;

const heard = (plays = 0, likes = 0) => [`▶ ${grouped(plays)}`, `♥ ${grouped(likes)}`];

function albumRow(album: UploadAlbumRecord, index: number): Markup {
  const { id, title, kind, year, count, plays, likes } = album;
  const facts = joinFacts(
    kindLabel(kind),
    year,
    countSongs(count),
    ...(count > 0 ? heard(plays, likes) : []),
  );
  return html`<div class="row uo-row">
    <button type="button" data-click="show-album ${index}" title="${t('Album öffnen')}">${uploadCover(id, albumCover(album))}</button>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${facts}</span></span>
    ${editButton('edit-album', index)}${deleteButton('delete-album', index)}
  </div>`;
}

export const albumsCard = (albums: readonly UploadAlbumRecord[]): Markup =>
  html`<section class="card">
    <div class="uo-head"><h3 class="label">${t('Deine Alben & EPs')}</h3>
      <button type="button" class="btn secondary small" data-click="new-album">${plusIcon}${t('Neues Album')}</button></div>
    ${albums.length > 0 ? albums.map(albumRow) : html`<p class="hint">${t('Mehrere Dateien auf einmal hochladen macht automatisch ein Album – oder stell eins aus deinen Songs zusammen.')}</p>`}
  </section>`;

const STATUS: Readonly<Record<NonNullable<UploadRecord['status']>, readonly [text: string, look: string]>> = {
  public: ['Online', 'good'],
  processing: ['Wird verarbeitet', 'uo-busy'],
  error: ['Fehler', 'error'],
  hidden: ['Ausgeblendet', 'error'],
};

function songRow(song: UploadRecord, index: number): Markup {
  const { id, title, artist, album, status = 'public', plays, likes, saves = 0, size = 0 } = song;
  const [text, look] = Object.hasOwn(STATUS, status) ? STATUS[status] : [status, ''];
  const isOnline = status === 'public';
  const facts = joinFacts(
    artist,
    album && `💿 ${album.title}`,
    ...(isOnline ? [...heard(plays, likes), `⤓ ${saves}`, formatSize(size)] : []),
  );
  const problem =
    status === 'error'
      ? song.error && t(song.error)
      : status === 'hidden' && t('Mehrfach gemeldet – ein Admin prüft den Song.');
  return html`<div class="row uo-row">
    <button type="button" data-click="play ${index}" title="${t('Abspielen')}" ${!isOnline && html`disabled`}>${uploadCover(id, songCover(song))}</button>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub"><span class="badge ${look}">${t(text)}</span> ${facts}</span>
      ${problem && html`<span class="hint error">${problem}</span>`}</span>
    ${(isOnline || status === 'hidden') && editButton('edit-song', index)}${status !== 'processing' && deleteButton('delete-song', index)}
  </div>`;
}

export const songsCard = (songs: readonly UploadRecord[]): Markup =>
  html`<section class="card">
    <h3 class="label">${t('Deine Songs')}</h3>
    ${songs.length > 0 ? songs.map(songRow) : html`<p class="hint">${t('Noch keine eigenen Songs. Lade deinen ersten hoch – MP3, WAV, FLAC und mehr.')}</p>`}
  </section>`;
