/** Asks for a playlist and puts a track into it. */
import type { TrackName } from '../../../shared/records';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { changeTracks } from '../library/track-lists';
import { heldPlaylists, readPlaylists } from './playlist-store';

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
  const names = playlists.map(({ name }) => name);
  const chosen = await page.showChoice(t('Zu welcher Playlist hinzufügen?'), names, t('Playlist wählen'));
  if (chosen === null) return;
  const reply = await changeTracks({ list: chosen, add: [track] });
  if (!reply.ok && !reply.unanswered)
    page.showToast(reply.error ?? t('Titel konnte nicht hinzugefügt werden'));
}
