/** The community's songs and albums at the top of the home view. */
import './upload-shelf.css';
import { assign } from '../../../shared/assign';
import { state } from '../../core/page';
import { startPoll } from '../../core/poll';
import { onSignInChange } from '../../core/session';
import { whenLoaded } from '../../core/started';
import { isolated, t } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { onPlayingChange } from '../../player/playback/what-plays';
import { chooseChip } from '../../ui/controls/chips';
import { handleActions, isSecondClick, once } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { uploadIcon, warningIcon } from '../../ui/markup/icons';
import { create, html, type Markup } from '../../ui/markup/markup';
import { redraw, redrawText } from '../../ui/markup/redraw';
import { fillShelf, markWaiting, shelfArrows, skeletonTiles, watchEnds } from '../home/shelves';
import { albumCard, likeButton, songCard, uploadCard } from './upload-cards';
import { onUploadsChange } from './upload-changes';
import { uploadDialogs } from './upload-dialogs';
import { currentOrder, isOrder, isUnasked, loadOffered, ORDERS, offered, sortBy } from './upload-feed';
import { onUploadMarked, toggleUploadLike } from './upload-marks';
import { openUploadMenu, showUploader } from './upload-menu';
import { markPlayingUploads, playUploads } from './upload-playback';
import type { UploadAlbumRecord, UploadFeed } from './upload-records';

const PACE = 5 * 60_000;

const shelf = create(html`<div id="ucShelf" hidden>
  <section aria-labelledby="ucTitle">
    <div class="section-head">
      <div class="uc-titles"><span class="label">Von Kavoron-Nutzern</span><h2 id="ucTitle">Für Kavoron-Nutzer gemacht</h2><p class="muted no-i18n"></p></div>
      <div class="tabs" data-change="sort">${Object.entries(ORDERS).map(
        ([value, text]) =>
          html`<button type="button" class="chip" data-group="ucsort" data-value="${value}">${text}</button>`,
      )}</div>
      <button type="button" class="btn secondary small" data-click="upload">${uploadIcon}Song hochladen</button>
      ${shelfArrows}
    </div>
    <div class="shelf"></div>
  </section>
  <section aria-labelledby="ucAlbumsTitle">
    <div class="section-head"><h2 id="ucAlbumsTitle">Neue Alben &amp; EPs</h2><span class="muted if-room">von Kavoron-Nutzern</span>${shelfArrows}</div>
    <div class="shelf"></div>
  </section>
</div>`);
const [songRow, albumRow] = shelf.querySelectorAll<HTMLElement>('.shelf') as unknown as [
  HTMLElement,
  HTMLElement,
];

/** What the cards show, by their indices. */
let songs: readonly UploadRecord[] = [];
let albums: readonly UploadAlbumRecord[] = [];

function subtitle({ total = 0, artists = 0 }: Partial<UploadFeed> = {}): string {
  if (total === 0) return t('Eigene Songs der Community – frisch hochgeladen');
  const pieces = [
    total,
    t(total === 1 ? 'Song' : 'Songs'),
    t('von'),
    artists,
    t(artists === 1 ? 'Künstler' : 'Künstlern'),
    t('aus der Community'),
  ];
  return isolated(pieces.join(' '));
}

function songsMarkup(): Markup {
  const { songs: feed } = offered();
  if (!feed) return skeletonTiles;
  if (!feed.ok) {
    return html`<div class="shelf-note">${warningIcon}<p class="muted">${feed.error ?? t('Server nicht erreichbar')}</p>
      <button type="button" class="btn secondary small" data-click="retry">${t('Nochmal versuchen')}</button></div>`;
  }
  const none = html`<p class="muted uc-none">${t('Noch keine Songs – sei die oder der Erste!')}</p>`;
  return html`${uploadCard()}${feed.items.length > 0 ? feed.items.map(songCard) : none}`;
}

function draw(): void {
  const { songs: feed, albums: newest, isMissing } = offered();
  songs = feed?.items ?? [];
  albums = newest;
  shelf.hidden = !state.currentAuthUser || isMissing;
  redrawText(shelf.querySelector('.uc-titles > p') ?? shelf, subtitle(feed));
  fillShelf(songRow, songsMarkup());
  markPlayingUploads(songRow);
  albumRow.closest('section')?.toggleAttribute('hidden', albums.length === 0);
  fillShelf(albumRow, html`${albums.map(albumCard)}`);
}

/** Who is about to press something shall hit what was meant. */
function drawUnpointed(): void {
  if (songs.length > 0 && shelf.matches(':hover'))
    shelf.addEventListener('pointerleave', draw, { once: true });
  else draw();
}

async function load(show = draw): Promise<void> {
  if (!(await loadOffered())) return;
  shelf.classList.remove('waiting');
  show();
}

/** Shows that other songs are on their way. */
function reload(): void {
  offered().songs = undefined;
  draw();
  whenLoaded(load);
}

function drawLike(id: string): void {
  const index = songs.findIndex((song) => song.id === id);
  const song = songs[index];
  const place = songRow.querySelector(`[data-song="${CSS.escape(id)}"] .uc-like`)?.parentElement;
  if (song && place) redraw(place, likeButton(song, index));
}

export function startUploadShelf(): void {
  byId('homeGreeting').after(shelf);
  for (const row of [songRow, albumRow]) watchEnds(row);
  chooseChip(shelf, currentOrder());

  const withSong =
    (act: (song: UploadRecord, element: HTMLElement, index: number) => void) =>
    ({ element, index }: { element: HTMLElement; index: number }) => {
      const song = songs[index];
      if (song) act(song, element, index);
    };
  handleActions(shelf, {
    sort({ event }) {
      const { value } = (event.target as HTMLElement).dataset;
      if (!isOrder(value)) return;
      sortBy(value, true);
      reload();
    },
    upload: (call) => void once(call, uploadDialogs.upload),
    retry: reload,
    play(call) {
      const { event, index } = call;
      const isOnText = event.target instanceof Element && event.target.closest('.uc-text');
      // A double click would start the song and pause it at once.
      if (!isOnText && !isSecondClick(call)) playUploads(songs, index);
    },
    like: withSong((song) => void toggleUploadLike(song)),
    menu: withSong((_, element, index) => openUploadMenu(songs, index, element)),
    uploader: withSong(showUploader),
    album: ({ index }) => albums[index] && uploadDialogs.showAlbum(albums[index].id),
  });
  onPlayingChange(() => markPlayingUploads(songRow));
  onUploadMarked((id, marks) => {
    // A newer list may wait until the pointer has left.
    const waiting = offered().songs?.items ?? [];
    for (const song of [...songs, ...waiting]) if (song.id === id) assign(song, marks);
    drawLike(id);
  });
  onUploadsChange(({ newestFirst }) => {
    if (newestFirst) sortBy('new');
    chooseChip(shelf, currentOrder());
    void load();
  });

  onSignInChange(() => {
    markWaiting(shelf);
    reload();
  });
  whenLoaded(() => startPoll(() => load(drawUnpointed), { every: PACE, hidden: 'pause' }));
  // Friends are asked for again and again, so a server that didn't know the uploads gets another chance with them.
  window.addEventListener('kavoron-friends', () => {
    if (isUnasked()) void load();
  });
}
