/** Asks for a playlist and puts a track into it. */
import type { TrackName } from '../../../shared/records';
import { API, page, provide } from '../../core/page';
import { t } from '../../core/text';
import { changePlaylists } from './playlist-changes';
import { readPlaylists } from './playlist-store';

declare module '../../core/page' {
  interface PageOperations {
    /** Lets the user choose a playlist for the track. */
    addToPlaylistPrompt(name: TrackName): Promise<void>;
  }
}

provide(page, {
  async addToPlaylistPrompt(track) {
    const { ok, playlists, error } = await readPlaylists();
    if (!ok) return page.showToast(error ?? t('Playlists konnten nicht geladen werden'));
    if (playlists.length === 0) {
      await page.showAlert(t('Noch keine Playlist vorhanden — zuerst eine im Tab "Playlists" erstellen.'));
      return;
    }
    const names = playlists.map(({ name }) => name);
    const chosen = await page.showChoice(t('Zu welcher Playlist hinzufügen?'), names, t('Playlist wählen'));
    if (chosen === null) return;
    const reply = await changePlaylists([chosen], () => API.addToPlaylist(chosen, track));
    if (!reply.ok) page.showToast(reply.error ?? t('Titel konnte nicht hinzugefügt werden'));
    await page.refreshPlaylists();
  },
});
