/** Asks for a playlist and puts a track into it. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { isLikedSong } from '../library/song-likes';
import { changeTracks } from '../library/track-lists';
import { heldPlaylists, readPlaylists, shownName } from './playlist-store';

/** Lets the user choose a playlist for the track. */
export async function addToPlaylistPrompt(track: TrackName): Promise<void> {
  const reading = readPlaylists();
  // Those that the page knows already don't keep the user waiting.
  const { ok, error } = heldPlaylists() ? { ok: true } : await reading;
  if (!ok) return page.showToast(error ?? t('Playlists konnten nicht geladen werden'));
  const playlists = heldPlaylists() ?? [];
  if (playlists.length === 0) {
    await page.showAlert(t('Noch keine Playlist vorhanden — zuerst eine im Tab "Playlists" erstellen.'));
    return;
  }
  const names = new Map(playlists.map(({ name }) => [shownName(name), name]));
  const question = t('Zu welcher Playlist hinzufügen?');
  const chosen = await page.showChoice(question, [...names.keys()], t('Playlist wählen'));
  const list = names.get(chosen ?? '');
  // Like any playlist, the likes take a song only once, but go by more than its name.
  if (list === undefined || (list === FAVORITES_PLAYLIST_NAME && isLikedSong(track))) return;
  const reply = await changeTracks({ list, add: [track] });
  if (!reply.ok && !reply.unanswered)
    page.showToast(reply.error ?? t('Titel konnte nicht hinzugefügt werden'));
}
