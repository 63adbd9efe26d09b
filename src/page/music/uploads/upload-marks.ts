/** Likes uploaded songs and saves them to the library. */

import { assign } from '../../../shared/assign';
import { page } from '../../core/page';
import { route } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import type { UploadRecord } from '../../facades/music';
import { CHANGE_TIME } from '../../server/changes';
import { refreshLibrary } from '../library/refresh-library';
import { askUploads } from './upload-requests';

type Marks = Pick<UploadRecord, 'liked' | 'likes' | 'in_library'>;

const listeners: ((id: string, marks: Marks) => void)[] = [];

/** Calls back when the user has marked a song, which other lists may show too. */
export function onUploadMarked(listener: (id: string, marks: Marks) => void): void {
  listeners.push(listener);
}

function mark(song: UploadRecord, changes: Partial<Marks>): void {
  assign(song, changes);
  const { id, liked, likes, in_library } = song;
  for (const listener of listeners) listener(id, { liked, likes, in_library });
}

const setLiked = (song: UploadRecord, liked: boolean) =>
  mark(song, { liked, likes: Math.max(0, song.likes + (liked ? 1 : -1)) });

/** By song, while changes are on their way: whether the server has it liked after the last of them. */
const answers = perUser(() => new Map<string, Promise<boolean>>());

/** Shows at once; a refusal takes it back. One change is sent after the other: the last one counts. */
export async function toggleUploadLike(song: UploadRecord): Promise<void> {
  const { id, liked } = song;
  const on = !liked;
  const mine = answers();
  const former = mine.get(id);
  setLiked(song, on);
  const answer = sendLike(id, on, former ?? liked);
  mine.set(id, answer);
  const isLiked = await answer;
  if (mine !== answers() || mine.get(id) !== answer) return;
  mine.delete(id);
  if (song.liked !== isLiked) setLiked(song, isLiked);
}

async function sendLike(id: string, on: boolean, before: boolean | Promise<boolean>): Promise<boolean> {
  const mine = answers();
  const wasLiked = await before;
  // Whoever has signed in meanwhile hasn't pressed it.
  if (mine !== answers()) return wasLiked;
  const options = { json: { on }, timeLimit: CHANGE_TIME };
  const { ok, error } = await askUploads(route`/api/uploads/${id}/like`, options);
  if (!ok) page.showToast(error ?? t('Fehler'));
  return ok ? on : wasLiked;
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
  await refreshLibrary();
}
