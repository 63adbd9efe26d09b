/** The parts of an artist's page. */
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { joinFacts, t, tf } from '../../core/text';
import { cover, playingBars } from '../../ui/lists/covers';
import {
  artistIcon,
  chevronLeftIcon,
  discIcon,
  noteIcon,
  playIcon,
  shuffleIcon,
} from '../../ui/markup/icons';
import { html, type Markup, webAddress } from '../../ui/markup/markup';
import { rel } from '../for-you/feed-texts';
import { shelf } from '../home/shelves';
import { fansText } from '../search/hits';
import {
  type ArtistReply,
  type OtherArtistRecord,
  type ReleaseRecord,
  type TopTrackRecord,
  trackNameOf,
} from './artist-record';
import { gridSection } from './row-grid';

export const pageMarkup =
  (): Markup => html`<div class="main-only" id="fyArtistPage" aria-labelledby="artistName">
  <button type="button" class="icon-btn" id="artistBack" data-click="back">${chevronLeftIcon}</button>
  <div id="artistBody">
    <div id="artistBar" aria-hidden="true"><b class="cut no-i18n"></b></div>
    <header>
      <div id="artistPicture">${artistIcon}</div>
      <div class="no-i18n"><h1 id="artistName"></h1><p id="artistLine"></p></div>
    </header>
    <div class="line" id="artistActions" hidden>
      <button type="button" class="btn large" data-click="play">${playIcon}${t('Abspielen')}</button>
      <button type="button" class="btn large secondary" data-click="shuffle">${shuffleIcon}${t('Zufällig')}</button>
    </div>
    <div id="artistNote"></div>
    <div class="fy-first">
      <section id="artistNewest" hidden></section>
      ${gridSection('artistTop', t('Top-Titel'))}
    </div>
    ${shelf('artistAlbums', t('Alben & Singles'))}
    <div class="fy-pair">${shelf('artistListeners', '')}${shelf('artistRelated', t('Ähnliche Künstler'))}</div>
    ${gridSection('artistOwn', t('In deiner Bibliothek'))}
  </div>
</div>`;

export function factsOf({ artist, in_library: own }: ArtistReply): string {
  return joinFacts(fansText(artist.fans), own.length > 0 && tf('{0} Titel in deiner Bibliothek', own.length));
}

const picture = (address: string | undefined, icon: Markup): Markup =>
  html`${icon}${webAddress(address) && html`<img src="${address}" alt="" loading="lazy" decoding="async" />`}`;

const KINDS: Readonly<Record<string, string>> = { single: 'Single', ep: 'EP', compile: 'Compilation' };
const kindOf = ({ record_type: type = '' }: ReleaseRecord) => KINDS[type] ?? 'Album';

export const newestCard = (album: ReleaseRecord): Markup =>
  html`<div class="section-head"><h2>${t('Neueste Veröffentlichung')}</h2></div>
    <button type="button" class="card" data-click="album 0">
      <span class="cover">${picture(album.cover, discIcon)}</span>
      <span class="row-text"><span class="fy-day ${album.is_new && 'new'}">${rel(album.release_date)}</span>
        <b class="no-i18n">${album.title}</b><span class="row-sub">${kindOf(album)}</span></span>
    </button>`;

/** Another artist's name stands below only where it differs. */
export function albumTile(album: ReleaseRecord, index: number, artist: string): Markup {
  const { title = '', artist: by, cover, release_date: date, is_new: isNew } = album;
  return html`<div class="tile" role="button" tabindex="-1" data-click="album ${index}">
    <span class="cover">${picture(cover, discIcon)}${isNew && html`<span class="badge accent">${t('NEU')}</span>`}</span>
    <span class="row-title no-i18n">${title}</span>
    <span class="row-sub">${joinFacts(by !== artist && by, kindOf(album), rel(date))}</span>
  </div>`;
}

export const artistTile =
  (list: string) =>
  ({ name, picture: face, reason }: OtherArtistRecord, index: number) =>
    html`<div class="tile fy-artist" role="button" tabindex="-1" data-click="${list} ${index}">
    <span class="cover round">${picture(face, artistIcon)}</span>
    <span class="row-title no-i18n">${name}</span>${reason && html`<span class="fy-reason">${reason}</span>`}
  </div>`;

/** What both kinds of rows have in common; the track's menu and the player know it by its name. */
const row = (name: TrackName, action: string, index: number) =>
  html`class="row" tabindex="-1" data-name="${name}" data-click="${action} ${index}" data-contextmenu="menu"`;

export function topRow(track: TopTrackRecord, index: number): Markup {
  const { title, artist, album, cover: address, in_library: isOwn } = track;
  return html`<div ${row(trackNameOf(track), 'top', index)}>
    <span class="cover" data-song="${isOwn ? '' : index}">${picture(address, noteIcon)}${playingBars}</span>
    <span class="row-text no-i18n"><span class="fy-title"><span class="row-title">${title}</span>${isOwn && html`<span class="badge">${t('IN BIBLIOTHEK')}</span>`}</span>
      <span class="row-sub">${joinFacts(artist, album !== title && album)}</span></span>
    ${isOwn && html`<span class="row-actions"><button type="button" class="icon-btn small" tabindex="-1" data-click="alone ${index}" title="${t('Abspielen')}">${playIcon}</button></span>`}
  </div>`;
}

export const ownRow = (name: TrackName, index: number): Markup =>
  html`<div ${row(name, 'own', index)}>${cover(name, playingBars)}
    <span class="row-text no-i18n"><span class="row-title">${splitArtistTitle(name).title}</span></span>
    <span class="row-actions"><span class="icon-btn small">${playIcon}</span></span>
  </div>`;

export const waitingRows: Markup = html`<div class="fy-rows fy-waiting" aria-hidden="true">${Array.from(
  { length: 8 },
  () =>
    html`<div class="row"><span class="cover skeleton"></span><span class="row-text"><i class="skeleton"></i><i class="skeleton"></i></span></div>`,
)}</div>`;
