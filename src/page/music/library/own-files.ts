/** Renames and deletes the user's own files. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { isAndroid } from '../../core/host';
import { API, page, state } from '../../core/page';
import { outcomeOf, type ReplyRecord } from '../../core/request';
import { t } from '../../core/text';
import { replaceInQueue } from '../../player/queue/shuffle-and-repeat';
import { fetchLibrary } from './library-copy';
import { refreshFavoritesCache } from './likes';
import { refreshLibrary } from './refresh-library';

/** Says how a change went, and shows the library as it is now; playlists change with their tracks. */
async function finish(
  { ok, error }: ReplyRecord,
  success: string | undefined,
  failure: string,
): Promise<void> {
  if (!ok) page.showToast(error ?? t(failure));
  else if (success) page.showToast(t(success));
  await Promise.all([refreshLibrary(), refreshFavoritesCache()]);
}

export async function deleteTrack(name: TrackName): Promise<void> {
  if (!(await page.showConfirm(t('Titel wirklich löschen?')))) return;
  const deletion = isAndroid ? API.deleteLocalTrack(name) : API.deleteTrack(name);
  const reply = await outcomeOf(
    deletion,
    async () => (await fetchLibrary()).ok && !state.libraryMetaMap.has(name),
  );
  if (reply.ok) replaceInQueue(name);
  await finish(reply, undefined, 'Löschen fehlgeschlagen');
}

export async function renameTrack(name: TrackName): Promise<void> {
  const title = stripExt(name);
  const wanted = await page.showPromptText(t('Neuer Name des Titels:'), title, t('Titel umbenennen'));
  if (wanted && wanted !== title) await renameTrackTo(name, wanted);
}

export async function renameTrackTo(name: TrackName, wanted: string): Promise<void> {
  const known = state.libraryMetaMap;
  // The server gives the new name its ending.
  const findRenamed = () =>
    state.libraryRawFiles.find(
      (file) => !known.has(file.name) && stripExt(file.name) === stripExt(wanted.trim()),
    );
  const reply = await outcomeOf(
    API.renameTrack(name, wanted),
    async () => (await fetchLibrary()).ok && findRenamed() !== undefined,
  );
  await finish(reply, 'Umbenannt', 'Umbenennen fehlgeschlagen');
  const renamed = findRenamed();
  if (renamed) replaceInQueue(name, renamed.name);
}
