/** The library's two modes: all liked songs, or the user's own files as long as some of them aren't among those. */

import { isStreamName } from '../../../shared/track-name';
import { page, state } from '../../core/page';
import { writeText } from '../../core/storage';
import { grouped, t, tf } from '../../core/text';
import { setPressed } from '../../ui/controls/pressed';
import { byId } from '../../ui/markup/elements';
import { html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { drawLibrary, showProblem } from './library-list';
import { type LibraryMode, MODE_KEY, wanted } from './library-order';
import { isFavorite, likeAll, likesLoaded, refreshFavoritesCache } from './likes';
import { filesMissingInLikes, isMissingInLikes } from './song-likes';

function keepMode(mode: LibraryMode): void {
  wanted.mode = mode;
  writeText(MODE_KEY, mode);
}

export function setLibraryMode(mode: LibraryMode): void {
  keepMode(mode);
  void renderLibraryList();
}

/** The name makes room where the view is narrow. */
function mark(chip: HTMLElement, on: boolean, sign: string, name: string, count: string): void {
  setPressed(chip, on);
  redraw(
    chip,
    html`${sign} <span class="if-room">${name}</span>${count && html`<span class="mode-count"> (${count})</span>`}`,
  );
}

let likingAll = false;

export function syncLibraryModeChips(): void {
  const own = state.libraryRawFiles.filter(({ name }) => !isStreamName(name));
  // A song that was liked as a stream stands among the likes without its file.
  const areAllShown = own.every(({ name }) => isFavorite(name));
  // It takes a moment for a large library, and shows only beside the files.
  const missing = wanted.mode === 'files' ? state.libraryRawFiles.filter(isMissingInLikes).length : 0;
  // Until both lists are known, nothing says that no file is missing.
  if (areAllShown && wanted.mode === 'files' && state.libraryMetaLoaded && likesLoaded()) keepMode('likes');
  const { favoritesCache } = state;

  const likes = favoritesCache.length > 0 ? grouped(favoritesCache.length) : '';
  mark(byId('libModeLikes'), wanted.mode === 'likes', '♥', t('Lieblingssongs'), likes);

  const files = byId('libModeFiles');
  byId('libraryModes').hidden = files.hidden = areAllShown;
  mark(files, wanted.mode === 'files', '📁', t('Meine Dateien'), grouped(own.length));

  if (likingAll) return;
  const all = byId('libAllToLikes');
  all.hidden = missing === 0;
  // It keeps its words: the sign alone is that of the filter below, and one press likes thousands of files.
  redraw(all, html`♥ <span>${t('Alle in Lieblingssongs')} (${grouped(missing)})</span>`);
}

/** Draws the library from memory, and again when the server has other likes. */
export async function renderLibraryList(): Promise<void> {
  syncLibraryModeChips();
  await drawLibrary();
  const refreshed = refreshFavoritesCache().then((ok) => (ok ? undefined : showProblem()));
  if (!likesLoaded()) await refreshed;
}

export async function allFilesToLikes(): Promise<void> {
  const missing = filesMissingInLikes();
  if (likingAll || missing.length === 0) return;
  likingAll = true;
  const done = await likeAll(missing, (sent) => {
    redraw(byId('libAllToLikes'), html`♥ ${grouped(sent)} / ${grouped(missing.length)} …`);
  });
  likingAll = false;
  page.showToast(
    done < missing.length
      ? t('Nicht alle Songs konnten übernommen werden – nochmal versuchen')
      : tf('{0} Songs in deinen Lieblingssongs ♥', done),
  );
  await renderLibraryList();
}
