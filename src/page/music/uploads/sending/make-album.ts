/**
 * Makes an album. When the connection breaks before the answer, the server may have it all the same, and who tries again
 * would have it twice.
 */
import type { Reply } from '../../../core/request';
import { loadOwnAlbums } from '../own-albums';
import { askUploads } from '../upload-requests';
import type { writtenAlbum } from './form-parts';
import { lookAgain } from './waits';

/** `tracks` are the ids of songs that are online already. */
type NewAlbum = ReturnType<typeof writtenAlbum> & { tracks?: readonly string[] };

async function readOwnAlbums() {
  const { ok, items } = await loadOwnAlbums();
  return ok ? items : undefined;
}

export async function makeAlbum(album: NewAlbum): Promise<Reply<{ id: string }>> {
  const reply = await askUploads<{ id: string }>('/api/albums', { json: album });
  if (!reply.unanswered) return reply;
  const songs = String(album.tracks ?? []);
  const albums = await lookAgain(readOwnAlbums);
  const made = albums?.find(({ title, track_ids }) => title === album.title && String(track_ids) === songs);
  return made ? { ok: true, id: made.id } : reply;
}
