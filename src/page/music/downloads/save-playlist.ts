/** Makes a playlist of a downloaded one. */

import { API } from '../../core/page';
import type { DownloadStateRecord } from '../../server/library-operations';
import { changeTracks } from '../library/track-lists';
import { changePlaylists, has } from '../playlists/playlist-changes';
import { readPlaylists } from '../playlists/playlist-store';

/** The title, or the first of "Title (2)", "Title (3)" … that is free. */
function freeName(title: string, taken: ReadonlySet<string>): string {
  let name = title;
  for (let number = 2; taken.has(name); number++) name = `${title} (${number})`;
  return name;
}

export async function autoSavePlaylistFromDownload(download: Partial<DownloadStateRecord>): Promise<void> {
  const { playlist_title: title, completed_files: files = [] } = download;
  if (!title || files.length === 0) return;
  const { ok, playlists } = await readPlaylists();
  // Without the list, nobody knows which names are free.
  if (!ok) return;
  const name = freeName(title.trim(), new Set(playlists.map(({ name }) => name)));
  const { ok: isMade } = await changePlaylists(
    [name],
    () => API.createPlaylist(name),
    (found) => has(found, name),
  );
  if (!isMade) return;
  void changeTracks({ list: name, add: files });
  await readPlaylists();
}
