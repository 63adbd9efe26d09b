/** The parts of an artist's page. */
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { joinFacts, t, tf } from '../../core/text';
import { cover, playingBars } from '../../ui/lists/covers';
import { waitingRows } from '../../ui/lists/waiting';
import { artistIcon, chevronLeftIcon, discIcon, playIcon, shuffleIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import type { FeedAlbum } from '../for-you/feed-records';
import { kindOf, rel } from '../for-you/feed-texts';
import { shelf } from '../home/shelves';
import { fansText, picture } from '../search/hits';
import type { ArtistReply } from './artist-record';
import { gridSection } from './row-grid';

/**
 * Builds the markup of an artist's page: a frame with empty or hidden places, and the pieces that
 * are put into them later. The ids in the frame are what the page's code looks up and fills, so
 * the two must change together. Words in `data-click` name a handler, and a number after the word
 * is the index it gets. The frame is a function, so its texts are translated when it is called and
 * not on import.
 */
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
      <button type="button" class="btn large" data-click="play" data-once>${playIcon}${t('Abspielen')}</button>
      <button type="button" class="btn large secondary" data-click="shuffle" data-once>${shuffleIcon}${t('Zufällig')}</button>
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

/**
 * Without own tracks the second fact is `false` and drops out: 2000 fans and one track give "2
 * Tsd. Fans · 1 Titel in deiner Bibliothek", without the track just "2 Tsd. Fans".
 */
export function factsOf({ artist, in_library: own }: ArtistReply): string {
  return joinFacts(fansText(artist.fans), own.length > 0 && tf('{0} Titel in deiner Bibliothek', own.length));
}

/**
 * The button carries no index, because its handler takes the first album of the reply. So this
 * must be given that same album.
 */
export const newestCard = (album: FeedAlbum): Markup =>
  html`<div class="section-head"><h2>${t('Neueste Veröffentlichung')}</h2></div>
    <button type="button" class="card" data-click="newest">
      <span class="cover">${picture(album.cover, discIcon)}</span>
      <span class="row-text"><span class="fy-day ${album.is_new && 'new'}">${rel(album.release_date)}</span>
        <b class="no-i18n">${album.title}</b><span class="row-sub">${kindOf(album)}</span></span>
    </button>`;

/**
 * The index has to be the place in `in_library`, as the click starts that list there. `data-name`
 * keeps the full name for the context menu, while the row shows the title alone.
 */
export const ownRow = (name: TrackName, index: number): Markup =>
  html`<div class="row" role="button" tabindex="-1" data-name="${name}" data-click="own ${index}" data-contextmenu="menu">${cover(name, playingBars)}
    <span class="row-text no-i18n"><span class="row-title">${splitArtistTitle(name).title}</span></span>
    <span class="row-actions"><span class="icon-btn small">${playIcon}</span></span>
  </div>`;

/**
 * Takes no data and can therefore be one constant for every artist.
 */
export const waitingSongs: Markup = html`<div class="fy-rows fy-waiting">${waitingRows('', 8)}</div>`;
