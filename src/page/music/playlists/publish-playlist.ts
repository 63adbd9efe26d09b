/** Lets other users hear a playlist as a station, or no longer. */
import { API, page } from '../../core/page';
import { t } from '../../core/text';
import { changePlaylists } from './playlist-changes';
import { holdRecord } from './playlist-store';

/** Says `done` when the server has agreed. */
export async function publishPlaylist(name: string, isPublic: boolean, done: string): Promise<void> {
  const { ok, error } = await changePlaylists(
    [name],
    () => API.publishPlaylist(name, isPublic),
    (playlists) => playlists.some((playlist) => playlist.name === name && playlist.is_public === isPublic),
  );
  page.showToast(ok ? done : (error ?? t('Konnte Sender-Status nicht ändern')));
  holdRecord(name, ok ? { is_public: isPublic } : {});
}
