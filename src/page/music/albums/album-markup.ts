/** The parts of an album's page. */
import { formatTime, isolated, t, tf } from '../../core/text';
import { playingBars } from '../../ui/lists/covers';
import {
  artistIcon,
  clockIcon,
  discIcon,
  heartFilledIcon,
  heartIcon,
  playIcon,
  shuffleIcon,
} from '../../ui/markup/icons';
import { html, type Markup, webAddress } from '../../ui/markup/markup';
import { cardLine, footLines, headLine, typeLine } from './album-facts';
import type { AlbumRecord, AlbumTrackRecord, OtherAlbumRecord } from './album-record';

/** The icon stands in for a picture that is missing or doesn't come. */
const picture = (address: string | undefined, icon: Markup): Markup =>
  html`${icon}${webAddress(address) && html`<img src="${address}" alt="" loading="lazy" decoding="async" />`}`;

export const coverMarkup = ({ cover }: AlbumRecord): Markup =>
  html`${webAddress(cover) && html`<img class="av-glow" src="${cover}" alt="" loading="lazy" />`}
    <span class="cover">${picture(cover, discIcon)}</span>`;

const explicitMark = () => html`<span class="badge av-explicit" title="${t('Explizit')}">E</span>`;

/** A bar of the length that such a text usually has. */
const awaited = (name: string) => html`<i class="skeleton ${name}"></i>`;

/** `isLoaded` says that nothing more will come. */
export function factsMarkup(album: AlbumRecord, isLoaded: boolean): Markup {
  const { title, artist, artist_picture: face, explicit } = album;
  return html`<p class="av-type">${isLoaded ? typeLine(album) : t('ALBUM')}${explicit && explicitMark()}</p>
    <h1 class="no-i18n" title="${title}">${title || (isLoaded ? t('Album ohne Titel') : awaited('av-title'))}</h1>
    <p class="av-line">${webAddress(face) && html`<span class="cover round">${picture(face, artistIcon)}</span>`}
      <b class="no-i18n cut">${artist}</b><span class="muted">${isLoaded ? headLine(album) : awaited('av-facts-text')}</span></p>`;
}

/** Fewer songs aren't worth mixing. */
const LEAST_MIXED = 4;

export function actionsMarkup({ tracks = [] }: AlbumRecord, allLiked: boolean): Markup {
  const off = tracks.length === 0 && html`disabled`;
  return html`<button type="button" class="play-btn" data-click="play 0" data-once title="${t('Abspielen')}" ${off}>${playIcon}</button>
    <button type="button" class="icon-btn" data-click="shuffle" data-once title="${t('Zufällig')}" ${off}>${shuffleIcon}</button>
    <button type="button" class="icon-btn ${allLiked && 'liked'}" data-click="like-all" title="${t('Alle in Lieblingssongs')}" aria-pressed="${String(allLiked)}" ${off}>${allLiked ? heartFilledIcon : heartIcon}</button>
    ${tracks.length >= LEAST_MIXED && html`<button type="button" class="btn secondary" data-click="smart" data-once title="${t('Clever mischen + passende Empfehlungen')}">✨ Smart Shuffle</button>`}`;
}

export const listHead = (): Markup =>
  html`<div class="av-list-head" aria-hidden="true"><span class="row-number">#</span><span>${t('TITEL')}</span><span title="${t('Länge')}">${clockIcon}</span></div>`;

interface RowLook {
  isLiked: boolean;
  isPlaying: boolean;
}

export function trackRow(
  { title, artist, explicit, duration_s: seconds }: AlbumTrackRecord,
  index: number,
  albumArtist: string,
  { isLiked, isPlaying }: RowLook,
): Markup {
  return html`<div class="row ${isPlaying && 'playing'}" tabindex="-1" data-click="play ${index}">
    <span class="row-number">${isPlaying ? playingBars : html`<span>${index + 1}</span>${playIcon}`}</span>
    <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${explicit && explicitMark()}${isolated(artist || albumArtist)}</span></span>
    <button type="button" class="icon-btn small ${isLiked && 'liked'}" tabindex="-1" data-click="like ${index}" aria-pressed="${String(isLiked)}" title="${t(isLiked ? 'Aus Lieblingssongs entfernen' : 'Zu Lieblingssongs')}">${isLiked ? heartFilledIcon : heartIcon}</button>
    <span class="time">${seconds ? formatTime(Math.round(seconds) * 1000) : ''}</span>
  </div>`;
}

export const waitingRows: Markup = html`<div class="av-waiting" aria-hidden="true">${Array.from(
  { length: 8 },
  () =>
    html`<div class="row"><i class="skeleton"></i><span class="row-text"><i class="skeleton"></i><i class="skeleton"></i></span></div>`,
)}</div>`;

const otherAlbum = ({ id, title, cover, ...rest }: OtherAlbumRecord, index: number): Markup =>
  html`<button type="button" class="tile" data-click="more ${index}" data-album="${id}">
    <span class="cover">${picture(cover, discIcon)}</span>
    <span class="row-title no-i18n">${title}</span><span class="row-sub">${cardLine(rest)}</span>
  </button>`;

export function footMarkup(album: AlbumRecord): Markup {
  const { artist = '', more = [] } = album;
  return html`<p class="av-foot">${footLines(album).map((line) => html`<span>${line}</span>`)}</p>
    ${
      more.length > 0 &&
      html`<h2 class="cut">${tf('Mehr von {0}', artist)}</h2><div class="shelf">${more.map(otherAlbum)}</div>`
    }`;
}
