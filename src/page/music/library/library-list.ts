/** The library's rows, drawn from memory; what they say of likes and of the playing song stays up to date. */
import { isAndroid } from '../../core/host';
import { state } from '../../core/page';
import { t, tf } from '../../core/text';
import { isPlayingTrack, onPlayingChange } from '../../player/playback/what-plays';
import type { LibraryFileRecord } from '../../server/library-operations';
import { cover, playingBars, throttledLoadCovers } from '../../ui/lists/covers';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { waitingNote, waitingRows } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { heartFilledIcon, heartIcon, moreIcon, searchIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { drawLibraryHead } from './library-head';
import { filesToShow, wanted } from './library-order';
import { likesLoaded } from './likes';
import { isLikedSong } from './song-likes';
import { trackColumns, trackText } from './track-row';
import { createWarming } from './warm-first';

let list: GrowingList | undefined;
const warmFirst = createWarming();
let files: readonly LibraryFileRecord[] = [];
/** Why nothing could be loaded. */
let problem: string | undefined;

function row(index: number): Markup {
  const file = files[index] ?? { name: '' };
  const isPlaying = isPlayingTrack(file.name);
  const liked = isLikedSong(file.name);
  return html`<div class="row ${isPlaying && 'playing'}" tabindex="-1" data-click="play-library ${index}" data-contextmenu="menu ${index}">
    ${cover(file.name, isPlaying && playingBars)}${trackText(file)}${trackColumns(file, wanted.mode === 'files')}
    <span class="row-actions">
      <button type="button" class="icon-btn small" tabindex="-1" data-click="menu ${index}" title="Mehr">${moreIcon}</button>
      <button type="button" class="icon-btn small ${liked && 'liked'}" tabindex="-1" data-click="toggle-favorite ${index}" aria-pressed="${String(liked)}" title="Zu Favoriten">${liked ? heartFilledIcon : heartIcon}</button>
    </span>
  </div>`;
}

function emptyText(): string {
  if (wanted.query) return t('Keine Treffer');
  if (wanted.mode === 'likes') return t('Noch keine Lieblingssongs – tipp beim Abspielen oben auf ♥');
  return isAndroid ? t('Noch keine Titel auf dem Handy') : t('Noch keine Titel heruntergeladen');
}

/** What stands in place of rows. */
function note(): Markup {
  const isLoaded = wanted.mode === 'likes' ? likesLoaded() : state.libraryMetaLoaded;
  if (isLoaded) {
    return html`<div class="empty">${wanted.query ? searchIcon : heartIcon}<p>${emptyText()}</p></div>`;
  }
  return problem === undefined ? waitingRows(t('Lädt Musik...')) : waitingNote(problem);
}

/** Draws the tracks of the chosen mode, filter and order; rows that would look the same stay untouched. */
export async function drawLibrary(): Promise<void> {
  const toShow = await filesToShow();
  if (!toShow) return;
  files = toShow;
  state.libraryTracks = files.map(({ name }) => name);
  warmFirst(state.libraryTracks);
  list?.show(files.length);
  drawLibraryHead();
  redraw(byId('libraryNote'), files.length > 0 ? html`` : note());
}

/** Says in an empty list that songs are coming. */
export async function startWaiting(): Promise<void> {
  problem = undefined;
  await drawLibrary();
}

/** Says in an empty list why no songs come; a list with songs keeps them. */
export async function showProblem(error?: string): Promise<void> {
  if (error) problem = tf('Fehler: {0}', error);
  else problem ??= t('Bibliothek konnte nicht geladen werden');
  await drawLibrary();
}

export function startLibraryList(): void {
  list = createGrowingList(byId('libraryRows'), row, throttledLoadCovers);
  onPlayingChange(() => list?.show(files.length));
}
