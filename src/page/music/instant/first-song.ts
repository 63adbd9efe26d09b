/** What a press on play begins with while there is no queue: the songs heard last, or those of the library. */
import { page, provide, state } from '../../core/page';
import { recentPlays } from '../../player/now-playing/now-playing';
import { playList } from '../../player/queue/queue';

export function startFirstSong(): void {
  provide(page, {
    async beginMusic() {
      const names = [recentPlays(), state.libraryTracks].find(({ length }) => length > 0);
      if (names) await playList(names, 0);
      else window.KavoronSearch?.open();
    },
  });
}
