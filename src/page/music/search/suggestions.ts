/**
 * Suggestions beneath the sidebar's search field while somebody types into it. The search makes that field a button, so
 * they show only where the search isn't.
 */
import './suggestions.css';
import { assign } from '../../../shared/assign';
import { haptic } from '../../core/haptic';
import { API, page, provide } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { onUserChange } from '../../core/session';
import { whenFirstStarted } from '../../core/started';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { DiscoverAlbumRecord, DiscoverTrackRecord } from '../../server/discovery-operations';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { discIcon, noteIcon, playIcon, searchIcon } from '../../ui/markup/icons';
import { append, html, render } from '../../ui/markup/markup';
import { openAlbumPanel } from '../albums/albums';
import { canStream } from '../instant/can-stream';
import { listen, playSongs } from '../instant/instant-play';
import { playLink } from '../instant/pasted-links';
import { adoptPreview, previewButton, previewInfo, previewRunsIn, stopPreview } from '../previews/previews';
import { picture, rowPicture } from './hits';
import { isLink } from './search-state';

const PAUSE = 250;
const SHORTEST = 2;
/** Long enough for a press on a suggestion to arrive before it hides. */
const BLUR_DELAY = 160;

let pending: ReturnType<typeof setTimeout> | undefined;
const turn = createTurns();
let songs: readonly DiscoverTrackRecord[] = [];
let albums: readonly DiscoverAlbumRecord[] = [];

const field = () => byId('sidebarQuery', HTMLInputElement);
const popover = () => byId('discoverDropdown');

function forget(): void {
  turn();
  songs = [];
  albums = [];
}

function place(): void {
  const { left, bottom } = byId('sidebarSearchBox').getBoundingClientRect();
  assign(popover().style, {
    left: `${Math.max(8, left)}px`,
    top: `${bottom + 6}px`,
    width: `${Math.min(440, window.innerWidth - left - 16)}px`,
    maxHeight: `${Math.max(240, window.innerHeight - bottom - 24)}px`,
  });
}

export function handleDiscoverInput(input: string): void {
  clearTimeout(pending);
  const text = input.trim();
  if (text.length >= SHORTEST) {
    pending = setTimeout(() => void runDiscoverSearch(text), PAUSE);
    return;
  }
  forget();
  hideDiscoverDropdown();
}

async function runDiscoverSearch(text: string): Promise<void> {
  const isCurrent = turn();
  const hits = async <Hits extends ReplyRecord>(request: Promise<Hits>) => {
    const reply = await request.catch(() => undefined);
    return reply?.ok ? reply : undefined;
  };
  const [foundSongs, foundAlbums] = await Promise.all([
    hits(API.discoverSearch(text)),
    hits(API.discoverAlbums(text)),
  ]);
  if (!isCurrent()) return;
  songs = foundSongs?.results ?? [];
  albums = foundAlbums?.albums ?? [];
  renderDiscoverDropdown();
}

function renderDiscoverDropdown(): void {
  const text = field().value.trim();
  const isEmpty = songs.length + albums.length === 0;
  popover().dataset['empty'] = isEmpty ? '1' : '';
  render(
    popover(),
    html`${
      albums.length > 0 &&
      html`<h3 class="label">${t('Alben')}</h3><div class="shelf">${albums.map(
        ({ title, artist, cover }, index) =>
          html`<button type="button" class="tile no-i18n" tabindex="-1" title="${title}" data-click="album ${index}">
            <span class="cover">${picture(cover, discIcon)}</span><span class="row-title">${title}</span><span class="row-sub">${artist}</span></button>`,
      )}</div>`
    }${
      songs.length > 0 &&
      html`<h3 class="label">${t('Titel')}</h3>${songs.map(
        ({ title, artist, cover }, index) =>
          html`<div class="row" data-click="track ${index}"><span class="cover">${rowPicture(cover, noteIcon)}</span>
            <span class="row-text no-i18n"><span class="row-title">${title}</span><span class="row-sub">${artist}</span></span>
            <button type="button" class="icon-btn small" tabindex="-1" data-click="direct ${index}" title="${t('Direkt herunterladen')}">${playIcon}</button></div>`,
      )}`
    }${isEmpty && html`<p class="hint">${tf('Keine Treffer für „{0}“', text)}</p>`}
    <div class="row" data-click="search">${searchIcon}<span class="row-text">${t('In großer Suche öffnen')}</span><kbd>Strg K</kbd></div>
    ${text && html`<div class="row" data-click="text">${playIcon}<span class="row-text cut">${tf('„{0}“ herunterladen', text)}</span><kbd>Enter</kbd></div>`}`,
  );
  popover()
    .querySelectorAll('.row > .cover')
    .forEach((cover, index) => {
      const song = songs[index];
      if (!song) return;
      const button = previewButton(previewInfo(song));
      cover.append(button);
      adoptPreview(previewInfo(song), button);
    });
  showDiscoverDropdown();
}

function showDiscoverDropdown(): void {
  if (songs.length + albums.length === 0 && !popover().dataset['empty']) return;
  place();
  popover().classList.add('show');
}

function useDiscoverTrack(index: number): void {
  stopPreview();
  const song = songs[index];
  if (!song) return;
  haptic(10);
  hideDiscoverDropdown();
  if (canStream()) {
    void playSongs(songs, index);
    return;
  }
  field().value = song.download_query;
  field().focus();
}

function openAlbum(index: number): void {
  const album = albums[index];
  if (!album) return;
  hideDiscoverDropdown();
  openAlbumPanel(album.id, album);
}

export function hideDiscoverDropdown(): void {
  if (previewRunsIn(popover())) stopPreview();
  popover().classList.remove('show');
}

/** Plays or downloads one song at once. */
function playDirectly(index: number): void {
  const song = songs[index];
  if (!song) return;
  hideDiscoverDropdown();
  field().value = song.download_query || [song.artist, song.title].filter(Boolean).join(' - ');
  void page.startDownload();
}

/** Plays what stands in the field. */
async function playFieldText(): Promise<void> {
  const text = field().value.trim();
  if (!text) return;
  field().value = '';
  hideDiscoverDropdown();
  if (isLink(text)) await playLink(text);
  else await listen('', text);
}

export function startSuggestions(): void {
  append(document.body, html`<div class="menu" id="discoverDropdown"></div>`);
  // A press leaves the keyboard in the field until it has done its work.
  popover().addEventListener('mousedown', (event) => event.preventDefault());
  handleActions(popover(), {
    album: ({ index }) => openAlbum(index),
    track: ({ index }) => useDiscoverTrack(index),
    direct: ({ index }) => playDirectly(index),
    search: () => window.KavoronSearch?.open(field().value),
    text: () => void page.startDownload(),
  });
  field().addEventListener('input', () => handleDiscoverInput(field().value));
  field().addEventListener('focus', () => {
    if (field().value.trim().length >= SHORTEST) showDiscoverDropdown();
  });
  field().addEventListener('blur', () => setTimeout(hideDiscoverDropdown, BLUR_DELAY));
  window.addEventListener('resize', () => {
    if (popover().classList.contains('show')) place();
  });
  onUserChange(() => {
    forget();
    field().value = '';
    hideDiscoverDropdown();
  });
  // The program streams everything: what once downloaded a song plays it.
  whenFirstStarted(() => {
    provide(page, { startDownload: playFieldText });
  });
}
