/**
 * Renames, copies, moves and deletes playlists. Only what the server has said counts: where it doesn't answer, nothing
 * is overwritten or deleted.
 */
import type { TrackName } from '../../../shared/records';
import { API, page, state } from '../../core/page';
import { type ReplyRecord, requestQuietly } from '../../core/request';
import { grouped, isolated, t, tf } from '../../core/text';
import { LONG_CHANGE_TIME } from '../../server/changes';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { FAVORITES_PLAYLIST_NAME, refreshFavoritesCache } from '../library/likes';
import { heldTracks, holdTracks, readTracks } from '../library/track-lists';
import { changePlaylists, has, type IsDone } from '../playlists/playlist-changes';
import { changeHeld, holdRecord, readPlaylists, shownName } from '../playlists/playlist-store';

const TAKEN = 'Es gibt schon eine Playlist mit diesem Namen';

const send = (action: string, json: object) =>
  requestQuietly(`/api/playlists/${action}`, { json, timeLimit: LONG_CHANGE_TIME }, t('Verbindungsfehler'));

function isTaken(name: string, playlists: readonly PlaylistRecord[]): boolean {
  return playlists.some((playlist) => playlist.name.toLowerCase() === name.toLowerCase());
}

/** Says how a change went, and shows what there is now. */
async function finish({ ok, error }: ReplyRecord, done: string, failure: string): Promise<void> {
  page.showToast(ok ? done : (error ?? t(failure)));
  await Promise.all([refreshFavoritesCache(), page.refreshPlaylists()]);
}

/** Shows no more of a playlist that is gone. */
function forget(name: string): void {
  if (state.activePlaylistName === name) page.closePlaylistDetail();
  changeHeld((held) => held.filter((playlist) => playlist.name !== name));
}

export async function renamePlaylist(name: string): Promise<void> {
  const wanted = await page.showPromptText(t('Neuer Name der Playlist:'), name, t('Playlist umbenennen'));
  if (!wanted || wanted === name.trim()) return;
  const rename = async () => {
    const { ok, playlists } = await readPlaylists();
    if (!ok) return { ok };
    const others = playlists.filter((playlist) => playlist.name !== name);
    if (isTaken(wanted, others)) return { ok: false, error: t(TAKEN) };
    return send('rename', { old_name: name, new_name: wanted });
  };
  const isRenamed: IsDone = (playlists) => has(playlists, wanted) && !has(playlists, name);
  const reply = await changePlaylists([name], rename, isRenamed);
  if (reply.ok) {
    holdTracks(wanted, heldTracks(name));
    holdRecord(name, { name: wanted });
    if (state.activePlaylistName === name) void page.openPlaylist(wanted);
  }
  await finish(reply, tf('Umbenannt in „{0}“', wanted), 'Umbenennen fehlgeschlagen');
}

export async function duplicatePlaylist(name: string): Promise<void> {
  // Not by `tf`: what stands in the field becomes a name.
  const suggestion = t('{0} (Kopie)').replace('{0}', () => shownName(name));
  const wanted = await page.showPromptText(t('Name der Kopie:'), suggestion, t('Playlist duplizieren'));
  if (!wanted) return;
  const copy = async () => {
    const { ok, playlists } = await readPlaylists();
    if (!ok) return { ok };
    if (isTaken(wanted, playlists)) return { ok: false, error: t(TAKEN) };
    const source = await readTracks(name);
    return source.ok ? send('set_tracks', { name: wanted, tracks: source.tracks }) : { ok: false };
  };
  const reply = await changePlaylists([name], copy, (playlists) => has(playlists, wanted));
  await finish(reply, tf('„{0}“ erstellt', wanted), 'Duplizieren fehlgeschlagen');
}

export async function deletePlaylist(name: string): Promise<void> {
  const question = tf('Playlist „{0}“ löschen? Die Titel bleiben in deiner Bibliothek.', name);
  if (!(await page.showConfirm(question, t('Playlist löschen')))) return;
  const isGone: IsDone = (playlists) => !has(playlists, name);
  const reply = await changePlaylists([name], () => API.deletePlaylist(name), isGone);
  if (reply.ok) forget(name);
  await finish(reply, tf('„{0}“ gelöscht', name), 'Löschen fehlgeschlagen');
}

interface Target {
  name: string;
  isNew: boolean;
}

async function chooseTarget(name: string, playlists: readonly PlaylistRecord[]): Promise<Target | null> {
  const others = new Map(
    playlists
      .filter((playlist) => playlist.name !== name)
      .map((playlist) => [
        `${isolated(shownName(playlist.name))}  (${grouped(playlist.count)})`,
        playlist.name,
      ]),
  );
  const newOne = t('➕ Neue Playlist …');
  const chosen = await page.showChoice(
    tf('Wohin sollen die Titel aus „{0}“?', shownName(name)),
    [newOne, ...others.keys()],
    t('In andere Playlist verschieben'),
  );
  const known = others.get(chosen ?? '');
  if (known !== undefined) return { name: known, isNew: false };
  if (chosen !== newOne) return null;
  const wanted = await page.showPromptText(t('Name der neuen Playlist:'), '', t('Neue Playlist'));
  return wanted ? { name: wanted, isNew: true } : null;
}

/** Whether the playlist goes away when its tracks are in the other one; null when the user thinks better of it. */
async function chooseToMove(name: string, target: string, count: number): Promise<boolean | null> {
  const move = tf('Verschieben – „{0}“ danach löschen', name);
  const chosen = await page.showChoice(
    tf('{0} Titel kommen ans Ende von „{1}“ (doppelte werden übersprungen).', count, shownName(target)),
    [move, tf('Nur kopieren – „{0}“ behalten', name)],
    t('Verschieben oder kopieren?'),
  );
  return chosen === null ? null : chosen === move;
}

function copyTo({ name, isNew }: Target, tracks: readonly TrackName[]): Promise<ReplyRecord> {
  if (tracks.length > 0) return send('add_tracks_bulk', { name, tracks });
  return isNew ? send('create', { name }) : Promise.resolve({ ok: true });
}

/** Whether the one playlist, as it is by now, is contained in the other. */
async function haveArrived(name: string, target: string): Promise<boolean> {
  const [source, found] = [await readTracks(name), await readTracks(target)];
  const arrived = new Set(found.tracks);
  return source.ok && found.ok && source.tracks.every((track) => arrived.has(track));
}

/** Deletes a playlist whose tracks have all arrived in the other one. */
async function deleteMoved(name: string, target: string): Promise<ReplyRecord> {
  if (!(await haveArrived(name, target))) {
    return { ok: false, error: t('Nicht alle Titel kamen an – das Original wurde behalten') };
  }
  const { ok, error = tf('„{0}“ konnte nicht gelöscht werden', name) } = await API.deletePlaylist(name);
  return ok ? { ok } : { ok, error };
}

/** Puts the tracks into another playlist, and deletes this one if the user wants. */
export async function movePlaylist(name: string): Promise<void> {
  const failure = 'Verschieben fehlgeschlagen';
  const { ok, playlists } = await readPlaylists();
  if (!ok) return page.showToast(t(failure));
  const target = await chooseTarget(name, playlists);
  if (!target) return;
  if (target.isNew && isTaken(target.name, playlists)) return page.showToast(t(TAKEN));
  const source = await readTracks(name);
  if (!source.ok) return page.showToast(t(failure));
  const { tracks } = source;
  const moves = name !== FAVORITES_PLAYLIST_NAME && (await chooseToMove(name, target.name, tracks.length));
  if (moves === null) return;

  const move = async () => {
    const copied = await copyTo(target, tracks);
    const isCopied = copied.ok || (copied.unanswered && (await haveArrived(name, target.name)));
    if (!isCopied) return copied;
    return moves ? deleteMoved(name, target.name) : { ok: true };
  };
  const isMoved: IsDone = (playlists) => moves && !has(playlists, name);
  const reply = await changePlaylists([name, target.name], move, isMoved);
  if (reply.ok && moves) forget(name);
  const done = moves
    ? tf('„{0}“ ist jetzt in „{1}“', name, shownName(target.name))
    : tf('Titel in „{0}“ kopiert', shownName(target.name));
  await finish(reply, done, failure);
}
