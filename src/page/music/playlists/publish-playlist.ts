/** Lets other users hear a playlist as a station, or no longer. */
import { API, page } from '../../core/page';
import { t } from '../../core/text';
import { changePlaylists } from './playlist-changes';
import { holdRecord, readPlaylists } from './playlist-store';

/** Says `done` when the server has agreed. */
export async function publishPlaylist(name: string, isPublic: boolean, done: string): Promise<void> {
  const { ok, error } = await changePlaylists([name], () => API.publishPlaylist(name, isPublic));
  page.showToast(ok ? done : (error ?? t('Konnte Sender-Status nicht ändern')));
  holdRecord(name, ok ? { is_public: isPublic } : {});
  // Without an answer nobody knows what has become of it.
  if (!ok) await readPlaylists();
}
