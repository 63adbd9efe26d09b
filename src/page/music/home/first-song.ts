/** What a press on play begins with while there is no queue: the songs heard last, or those of the library. */
import { page, provide, state } from '../../core/page';
import { recentPlays } from '../../player/now-playing/now-playing';
import { awaitMusic } from '../../player/playback/transport';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { refreshLibrary } from '../library/refresh-library';
import { openSearch } from '../search/search-overlay';

async function beginMusic(): Promise<void> {
  const isWanted = awaitMusic();
  let names = recentPlays();
  // The library may not have been looked at yet.
  if (names.length === 0 && state.libraryTracks.length === 0) await refreshLibrary();
  if (names.length === 0) names = [...state.libraryTracks];
  // It shows the likes, of which there may be none yet, or what was looked for.
  if (names.length === 0) names = state.libraryRawFiles.map(({ name }) => name);
  if (!isWanted()) return;
  if (names.length > 0) await playList(names, 0);
  else openSearch();
}

export function startFirstSong(): void {
  provide(page, { beginMusic });
}
