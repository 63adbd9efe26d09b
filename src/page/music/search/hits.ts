/** The rows and cards of the search's hits. Each names its kind; its place in the list tells which hit it is. */

import type { TrackName } from '../../../shared/records';
import { smallerCover } from '../../core/addresses';
import { formatTime, joinFacts, t, tf, withDecimalMark } from '../../core/text';
import type { DiscoverAlbumRecord, DiscoverTrackRecord } from '../../server/discovery-operations';
import { COVER_SIZE, cover as libraryCover } from '../../ui/lists/covers';
import { artistIcon, discIcon, downloadIcon, linkIcon, noteIcon, playIcon } from '../../ui/markup/icons';
import { html, type Markup, webAddress, withBold } from '../../ui/markup/markup';
import { canStream } from '../instant/can-stream';
import { trackText } from '../library/track-row';
import {
  type ArtistHitRecord,
  isOutage,
  type Platform,
  type PlatformTrackRecord,
  type SearchState,
} from './search-state';

/** The icon stands in until the picture has come, and for one that doesn't. */
export const picture = (address: string | undefined, icon: Markup): Markup =>
  html`${icon}${webAddress(address) && html`<img src="${address}" alt="" loading="lazy" decoding="async" />`}`;

/** The same in a row, where it is small. */
export const rowPicture = (address: string | undefined, icon: Markup): Markup =>
  picture(address && smallerCover(address, COVER_SIZE), icon);

/**
 * `below` may be markup, which `platformRow` needs for its source label and the artist cards for
 * the library count.
 */
const texts = (title: string, below: Markup | string) =>
  html`<span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${below}</span></span>`;

/** What stands in a hit like a button is none: those who have the page read out choose the hit itself. */
const ITEM = html`role="option" data-click="activate"`;

/**
 * Numbers are seconds, while `formatTime` is given milliseconds: 215 is passed as 215000. A string
 * is taken as already formatted, and a missing duration gives an empty text.
 */
function durationText(duration: number | string | undefined): string {
  return typeof duration === 'number' ? formatTime(duration * 1000) : (duration ?? '');
}

/** Streams the one song, or downloads it where there are no streams. */
const playOrLoad = (): Markup =>
  canStream()
    ? html`<span class="icon-btn small ks-listen" data-click="listen" title="${t('Sofort hören (ohne Download)')}">${playIcon}</span>`
    : html`<span class="icon-btn small ks-dl" data-click="download" title="${t('Herunterladen')}">${downloadIcon}</span>`;

/**
 * The row doesn't contain its own place. `drawCalmly` recognises a row by the text of its markup
 * and sets `data-i` apart from it, so a hit that moves up keeps its element and picture. With the
 * index in here, each shift would build the row anew. `data-preview` marks where `addPreviews`
 * puts its button.
 */
export const trackRow = ({ title, artist, album, cover, duration }: DiscoverTrackRecord): Markup =>
  html`<div class="row ks-row" ${ITEM} data-kind="track">
    <span class="cover" data-preview>${rowPicture(cover, noteIcon)}</span>${texts(title, joinFacts(artist, album))}
    <span class="row-actions" aria-hidden="true">${playOrLoad()}</span><span class="time">${durationText(duration)}</span>
  </div>`;

/**
 * It is the same for every hit, so one piece of markup serves all library and platform rows.
 */
const playOverlay = html`<i class="ks-play">${playIcon}</i>`;

/**
 * Shows the hit with the library's own cover and text. Its `lib` kind makes `activate` play from
 * `found.lib`, so the places of the rows must match that list.
 */
export const libraryRow = (name: TrackName): Markup =>
  html`<div class="row ks-row" ${ITEM} data-kind="lib">
    ${libraryCover(name, playOverlay)}${trackText({ name })}<span class="badge">${noteIcon}${t('In Bibliothek')}</span>
  </div>`;

/**
 * Typed by `Platform`, so that a platform added there doesn't compile until it has a label here.
 */
const SOURCES: Record<Platform, string> = { sc: 'SOUNDCLOUD', yt: 'YOUTUBE' };

/**
 * Hits of both platforms share the kind `plat`, and each platform has its own list. `data-src`
 * tells `activate` which of the two the place belongs to. A duration of 0 or none is left out,
 * where `durationText` would format the 0 as a time.
 */
export const platformRow = (platform: Platform, hit: PlatformTrackRecord): Markup =>
  html`<div class="row ks-row" ${ITEM} data-kind="plat" data-src="${platform}">
    <span class="cover">${rowPicture(hit.cover, noteIcon)}${playOverlay}</span>
    ${texts(hit.title, html`<b class="ks-source ${platform}">${SOURCES[platform]}</b>${joinFacts(hit.artist, hit.duration && durationText(hit.duration))}`)}
  </div>`;

/**
 * A card shows its picture larger than a row does, so it takes the address as it is and not the
 * smaller cover of `rowPicture`.
 */
export const albumCard = ({ title, artist, cover, year }: DiscoverAlbumRecord): Markup =>
  html`<div class="tile ks-card" ${ITEM} data-kind="album">
    <span class="cover">${picture(cover, discIcon)}</span>${texts(title, joinFacts(year, artist))}
  </div>`;

/** Such as "2,3 Mio. Fans"; empty for none. */
export function fansText(fans = 0): string {
  // One decimal place is kept: 2,345,000 fans become "2.3", and `withDecimalMark` then puts in the
  // mark of the language.
  if (fans >= 1_000_000) return tf('{0} Mio. Fans', withDecimalMark((fans / 1_000_000).toFixed(1)));
  // Whole thousands are enough here: 12,400 fans are shown as 12.
  if (fans >= 1000) return tf('{0} Tsd. Fans', (fans / 1000).toFixed(0));
  // The empty text for no fans is falsy, which lets `artistCard` fall back to another text with
  // `||`.
  return fans > 0 ? tf('{0} Fans', fans) : '';
}

/**
 * Gives undefined, not an empty element, for a count of 0 or none, so that callers can test for it
 * with `??` or `&&`.
 */
const inLibrary = ({ in_library: count }: ArtistHitRecord) =>
  count ? html`<b class="ks-own">${tf('{0} in deiner Bibliothek', count)}</b>` : undefined;

/**
 * There is room for one fact below the name: first the songs in the library, then the fans, then
 * the plain word for an artist. The fans need `||`, because `??` would keep their empty text.
 */
export const artistCard = (artist: ArtistHitRecord): Markup =>
  html`<div class="tile ks-card ks-artist" ${ITEM} data-kind="artist">
    <span class="cover round">${picture(artist.picture, artistIcon)}</span>
    ${texts(artist.name, inLibrary(artist) ?? (fansText(artist.fans) || t('Künstler')))}
  </div>`;

/** A wash of the picture's own colours behind the card. */
const glow = (address: string | undefined) =>
  webAddress(address) && html`<img class="ks-glow" src="${address}" alt="" loading="lazy" />`;

/**
 * Has room for more than `artistCard`, so the fans and the songs in the library stand side by
 * side. The separator belongs to the second part and goes away with it.
 */
export function topArtistCard(artist: ArtistHitRecord): Markup {
  const own = inLibrary(artist);
  return html`<div class="ks-top artist" ${ITEM} data-kind="artist">
    ${glow(artist.picture)}<span class="cover round">${picture(artist.picture, artistIcon)}</span>
    <span class="row-text no-i18n"><span class="ks-top-title">${artist.name}</span>
      <span class="row-sub">${joinFacts(t('Künstler'), fansText(artist.fans))}${own && html` · ${own}`}</span></span>
    <span class="ks-top-act" aria-hidden="true"><span class="btn small secondary" data-click="artist">${t('Künstlerseite öffnen')}</span></span>
  </div>`;
}

/**
 * Of the same kind as `trackRow`, so its `data-i` also points into `found.tracks`. Here
 * `data-preview` has a value, which `addPreviews` hands on to the preview button for the large
 * cover. The choice between listening and downloading is that of `playOrLoad`, but with words.
 */
export const topTrackCard = ({ title, artist, cover }: DiscoverTrackRecord): Markup =>
  html`<div class="ks-top" ${ITEM} data-kind="track">
    ${glow(cover)}<span class="cover" data-preview="ks-pv-big">${picture(cover, noteIcon)}</span>
    <span class="row-text no-i18n"><span class="ks-top-title">${title}</span>
      <span class="row-sub">${tf('Titel · {0}', artist)}</span></span>
    <span class="ks-top-act" aria-hidden="true">${
      canStream()
        ? html`<span class="btn small ks-listen-big" data-click="listen">${playIcon}${t('Anhören')}</span>`
        : html`<span class="btn small ks-dl" data-click="download">${downloadIcon}${t('Herunterladen')}</span>`
    }</span>
  </div>`;

/** Plays whatever fits the text best. */
export const queryRow = (text: string): Markup =>
  html`<div class="row ks-query" ${ITEM} data-act="dlquery">
    <span class="cover">${playIcon}</span>
    <span class="row-text no-i18n"><span class="row-title">${withBold(tf('„<b>{0}</b>“ abspielen', text))}</span>
      <span class="row-sub">${t('Bester Treffer auf YouTube – auch wenn der Song oben nicht dabei ist')}</span></span>
    <kbd>Enter</kbd>
  </div>`;

/**
 * `data-act` has to be a key of `ACTIONS` in the search's actions, where `activate` looks it up.
 * The buttons are out of the tab order, because the focus stays in the field and the arrow keys
 * reach them by that attribute.
 */
const linkButton = (act: string, text: Markup | string, look = 'secondary', tip = '') =>
  html`<button type="button" class="btn ${look}" tabindex="-1" data-click="activate" data-act="${act}" title="${tip}">${text}</button>`;

/** What the pasted link leads to. */
export function linkBox({ url, info }: SearchState['link']): Markup {
  // The frame that all states of the link share. Without a cover, the link icon stands alone and
  // there is no glow.
  const box = (title: string, below: string, rest?: Markup, cover?: string) =>
    html`<div class="ks-link">${glow(cover)}<span class="cover">${picture(cover, linkIcon)}</span>
      <span class="row-text no-i18n"><span class="ks-top-title">${title}</span><span class="row-sub">${below}</span></span>${rest}</div>`;

  // The order of these checks matters: no info means that the answer is still to come, and an
  // outage has to be ruled out before `ok` and the other fields of an answer can be read.
  if (!info) return box(t('Link wird gelesen …'), url, html`<i class="spinner"></i>`);
  if (isOutage(info)) return box(t('Server nicht erreichbar'), url);
  // The server's reason is shown if it gave one, otherwise the link itself.
  if (!info.ok) return box(t('Link nicht abspielbar'), info.error ? t(info.error) : url);
  // A playlist can only be taken over as a whole, so it gets none of the buttons for a single
  // song.
  if (info.kind === 'playlist') {
    return box(
      t('Playlist oder Album erkannt'),
      url,
      html`<div class="ks-link-act">${linkButton('lnkimport', t('⤵ Übernehmen'), '')}</div>
        <p class="hint">${t('Wird als Playlist (oder in deine Lieblingssongs) übernommen und gestreamt – nichts wird heruntergeladen.')}</p>`,
    );
  }
  // A single song. Its address may name a list too: "watch?v=a&list=b" gets one more button that
  // takes over the whole playlist, while "&playlist=1" doesn't match, as `list` must follow the
  // `?` or `&` directly.
  return box(
    info.title || 'YouTube',
    joinFacts(info.artist, info.source && `${t('von')} ${info.source}`),
    html`<div class="ks-link-act">
        ${linkButton('lnkplay', html`${playIcon}${t('Abspielen')}`, '')}${linkButton('lnknext', t('Als Nächstes'))}${linkButton('lnklike', '♥', 'secondary', t('Zu Lieblingssongs'))}
      </div>
      ${/[?&]list=/.test(url) && html`<p class="hint">${linkButton('lnkimport', `⤵ ${t('Ganze Playlist übernehmen')}`, 'small quiet')}</p>`}`,
    info.cover,
  );
}
