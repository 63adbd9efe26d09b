/**
 * Songs, albums and artists that the server suggests, as rows, cards and tiles. `showFeedItems` puts them on a shelf, and
 * `itemAt` finds out again for which of them an element stands.
 */
import './feed-items.css';
import { joinFacts, t } from '../../core/text';
import { artistIcon, discIcon, downloadIcon, noteIcon, playIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { addPreviewButtons } from '../home/preview-buttons';
import { fillShelf, markPlaying, shelfBars } from '../home/shelves';
import { picture, rowPicture } from '../search/hits';
import { type FeedAlbum, type FeedArtist, type FeedItems, type FeedTrack, nameOfTrack } from './feed-records';
import { albumFacts } from './feed-texts';

const button = (mark: Markup, click: string, title: string, icon: Markup) =>
  html`<button type="button" class="icon-btn small" tabindex="-1" ${mark} data-click="${click}" title="${t(title)}">${icon}</button>`;

const downloadButton = (index: number) =>
  button(html`data-fy-dl="${index}"`, 'fy-download', 'Herunterladen', downloadIcon);
const playButton = (index: number) =>
  button(html`data-fy-play="${index}"`, 'fy-play-own', 'Abspielen', playIcon);

const trackMarks = (track: FeedTrack, index: number) =>
  html`role="button" tabindex="-1" data-fy-i="${index}" data-name="${nameOfTrack(track)}" data-click="fy-play" data-contextmenu="fy-menu"`;

function row(track: FeedTrack, index: number, rank?: number): Markup {
  const { title, artist, album, cover, in_library } = track;
  return html`<div class="row no-i18n" ${trackMarks(track, index)}>
    ${rank !== undefined && html`<span class="row-number">${rank}</span>`}
    <span class="cover" data-fy-pv="${index}">${rowPicture(cover, noteIcon)}${shelfBars}</span>
    <span class="row-text"><span class="fy-line"><span class="row-title">${title}</span>${in_library && html`<span class="badge">${t('IN BIBLIOTHEK')}</span>`}</span>
      <span class="row-sub">${joinFacts(artist, album !== title && album)}</span></span>
    <span class="row-actions">${in_library ? playButton(index) : downloadButton(index)}</span>
  </div>`;
}

const card = (track: FeedTrack, index: number): Markup =>
  html`<div class="tile hp-card no-i18n" ${trackMarks(track, index)} title="${track.title}">
    <span class="cover" data-fy-pv="${index}">${picture(track.cover, noteIcon)}${track.in_library ? html`<span class="play-btn">${playIcon}</span>` : downloadButton(index)}${shelfBars}</span>
    <span class="row-title">${track.title}</span><span class="row-sub">${track.artist}</span>
  </div>`;

/** The artist and the facts have a line each: a dot between them would stand at the end of one. */
const albumCard = (album: FeedAlbum, index: number, by: string | false | undefined): Markup =>
  html`<div class="tile no-i18n" role="button" tabindex="-1" data-fy-album="${index}" data-click="fy-album" title="${album.title}">
    <span class="cover">${picture(album.cover, discIcon)}${album.is_new && html`<b class="badge accent">${t('NEU')}</b>`}</span>
    <span class="row-title">${album.title}</span>${by && html`<span class="row-sub">${by}</span>`}
    <span class="row-sub">${albumFacts(album)}</span>
  </div>`;

const artistTile = ({ name, picture: address, reason }: FeedArtist, index: number): Markup =>
  html`<div class="tile no-i18n" role="button" tabindex="-1" data-fy-art="${index}" data-click="fy-artist" data-contextmenu="fy-menu" title="${name}">
    <span class="cover round">${picture(address, artistIcon)}</span>
    <span class="row-title">${name}</span>${reason && html`<span class="row-sub">${t(reason)}</span>`}
  </div>`;

export function feedMarkup(feedItems: FeedItems): Markup[] {
  if (feedItems.look === 'albums') {
    const { items, artist } = feedItems;
    return items.map((album, index) => albumCard(album, index, album.artist !== artist && album.artist));
  }
  const { look, items } = feedItems;
  if (look === 'artists') return items.map(artistTile);
  if (look === 'cards') return items.map(card);
  return items.map((track, index) => row(track, index, look === 'chart' ? index + 1 : undefined));
}

const shown = new WeakMap<Element, FeedItems>();

/** Tells for which items the markup on a list stands, and gives its songs the buttons that play them. */
export function bindFeedItems(list: Element, feedItems: FeedItems): void {
  shown.set(list, feedItems);
  if (feedItems.look === 'albums' || feedItems.look === 'artists') return;
  const { items } = feedItems;
  const previewOf = (index: number) => (items[index]?.in_library ? undefined : items[index]);
  addPreviewButtons(list, previewOf, '[data-fy-pv]');
  markPlaying(list);
}

export function showFeedItems(list: HTMLElement, feedItems: FeedItems): void {
  list.dataset['look'] = feedItems.look === 'chart' ? 'rows' : feedItems.look;
  fillShelf(list, html`${feedMarkup(feedItems)}`);
  bindFeedItems(list, feedItems);
}

export type FeedItem =
  | { kind: 'track'; track: FeedTrack; index: number; tracks: readonly FeedTrack[] }
  | { kind: 'album'; album: FeedAlbum }
  | { kind: 'artist'; artist: FeedArtist };

/** What an element, or the item around it, stands for. */
export function itemAt(element: Element): FeedItem | undefined {
  const item = element.closest<HTMLElement>('[data-fy-i], [data-fy-album], [data-fy-art]');
  const on = item?.parentElement && shown.get(item.parentElement);
  if (!on) return undefined;
  const { fyI, fyAlbum, fyArt } = item.dataset;
  const index = Number(fyI ?? fyAlbum ?? fyArt);
  if (on.look === 'albums') {
    const album = on.items[index];
    return album && { kind: 'album', album };
  }
  if (on.look === 'artists') {
    const artist = on.items[index];
    return artist && { kind: 'artist', artist };
  }
  const track = on.items[index];
  return track && { kind: 'track', track, index, tracks: on.items };
}
