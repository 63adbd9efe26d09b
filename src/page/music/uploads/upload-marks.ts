/** Likes uploaded songs and saves them to the library. */

import { page } from '../../core/page';
import { route } from '../../core/request';
import { t } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { askUploads } from './upload-requests';

type Marks = Pick<UploadRecord, 'liked' | 'likes' | 'in_library'>;

const listeners: ((id: string, marks: Marks) => void)[] = [];

/** Calls back when the user has marked a song, which other lists may show too. */
export function onUploadMarked(listener: (id: string, marks: Marks) => void): void {
  listeners.push(listener);
}

function mark(song: UploadRecord, changes: Partial<Marks>): void {
  Object.assign(song, changes);
  const { id, liked, likes, in_library } = song;
  for (const listener of listeners) listener(id, { liked, likes, in_library });
}

const setLiked = (song: UploadRecord, liked: boolean) =>
  mark(song, { liked, likes: Math.max(0, song.likes + (liked ? 1 : -1)) });

/** Shows at once; a refusal takes it back. */
export async function toggleUploadLike(song: UploadRecord): Promise<void> {
  const on = !song.liked;
  setLiked(song, on);
  const { ok, error } = await askUploads(route`/api/uploads/${song.id}/like`, { json: { on } });
  if (ok) return;
  page.showToast(error ?? t('Fehler'));
  if (song.liked === on) setLiked(song, !on);
}

/** For songs that were saved together. */
export function markSaved(songs: readonly UploadRecord[]): void {
  for (const song of songs) mark(song, { in_library: true });
}

export async function saveUpload(song: UploadRecord): Promise<void> {
  const { ok, error, already } = await askUploads<{ already: boolean }>(route`/api/uploads/${song.id}/save`, {
    json: {},
  });
  if (!ok) {
    page.showToast(error ?? t('Speichern fehlgeschlagen'));
    return;
  }
  markSaved([song]);
  page.showToast(t(already ? 'Schon in deiner Bibliothek' : 'In deiner Bibliothek gespeichert'));
  await page.refreshLibrary();
}
