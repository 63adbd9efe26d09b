/** Brings the library up to date, for whoever has changed it or is about to look at it. */
import { state } from '../../core/page';
import { fetchLibrary, isLibraryFresh, takeLibraryCopy } from './library-copy';
import { drawLibrary, showProblem, startWaiting } from './library-list';
import { renderLibraryList } from './library-modes';
import { loadLikesCopy } from './likes';

/**
 * Shows what the page or the device holds, then what the server has. With `showLoading` somebody only looks, so what
 * has just come isn't asked for again.
 */
export async function refreshLibrary(showLoading = false): Promise<void> {
  takeLibraryCopy();
  loadLikesCopy();
  // Other modules play from the drawn rows, so they are drawn even while nobody sees them.
  if (showLoading || state.libraryTracks.length === 0) await startWaiting();
  void renderLibraryList();
  if (showLoading && isLibraryFresh()) return;
  try {
    const { ok, error } = await fetchLibrary();
    if (ok) await drawLibrary();
    else await showProblem(error);
  } catch (failure) {
    await showProblem();
    if (state.libraryTracks.length > 0) throw failure;
  }
}
