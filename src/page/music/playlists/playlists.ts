/** The playlists' view: the list of all, and in its place the one that is open. */
import './playlists.css';
import { page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { whenOffered } from '../../core/started';
import { t, tf, withoutSign } from '../../core/text';
import { viewHero } from '../../frame/preview-tiles/hero-card';
import { addTrackAction } from '../../frame/track-menu/track-menu';
import { addTab } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { downloadIcon, playlistIcon, plusIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { addToPlaylistPrompt } from './add-to-playlist';
import { nameOf } from './playlist-previews';
import { heldPlaylists, onPlaylistsChange } from './playlist-store';
import { createPlaylist, refreshList, startPlaylistsList } from './playlists-list';

function showCount(): void {
  const count = heldPlaylists()?.length;
  byId('vwPlCount').textContent =
    count === undefined ? '…' : tf(count === 1 ? '{0} Playlist' : '{0} Playlists', count);
}

provide(page, { refreshPlaylists: refreshList });

export function startPlaylists(): void {
  const { view } = addTab('playlists', 'Playlists', playlistIcon, 30);
  render(
    view,
    html`<div id="playlistDetail" hidden></div>
      ${viewHero(
        '#BF5AF2',
        '🎵',
        'Playlists',
        'Deine Sammlungen – anklicken zum Öffnen, Rechtsklick oder ⋯ für mehr. Öffentliche Playlists laufen im Community-Radio.',
        html`<p class="sp-pills"><span class="sp-pill" id="vwPlCount">…</span></p>`,
      )}
      <div class="playlists-ways">
        <form class="card line" data-submit="create">
          <input class="field" id="newPlaylistName" placeholder="Name der Playlist" aria-label="Name der Playlist" autocomplete="off" spellcheck="false" /><button class="btn">${plusIcon}<span>Neue Playlist</span></button>
        </form>
        <div class="card line" id="playlistImport">
          <div class="if-room"><div class="label">Playlist übernehmen</div><p class="hint">Von Spotify, Apple Music, Deezer oder YouTube – Link einfügen oder einfach hierher ziehen</p></div>
          <button type="button" class="btn secondary push" data-click="import" title="Playlist übernehmen">${downloadIcon}<span class="if-room">${withoutSign(t('⤵ Übernehmen'))}</span></button>
        </div>
      </div>
      <div id="playlistsList" data-covers="large"></div>`,
  );
  addTrackAction(
    'add-to-playlist',
    { text: 'Zu Playlist hinzufügen', icon: playlistIcon, run: addToPlaylistPrompt },
    'add-to-queue',
  );
  handleActions(view, {
    create({ event }) {
      event.preventDefault();
      void createPlaylist();
    },
    import: () => whenOffered('KavoronImport', (dialog) => dialog.open()),
    open: ({ element }) => void page.openPlaylist(nameOf(element)),
    menu: ({ event, element }) => page.openPlaylistMenu(event, nameOf(element)),
    retry: () => void page.refreshPlaylists(),
  });
  startPlaylistsList();
  view.addEventListener('again', () => page.closePlaylistDetail());
  view.addEventListener('shown', () => void page.refreshPlaylists());
  onUserChange(() => void page.refreshPlaylists());
  onPlaylistsChange(showCount);
}
