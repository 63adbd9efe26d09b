/** The playlists' view: the list of all, and in its place the one that is open. */
import './playlists.css';
import { page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { whenStarted } from '../../core/started';
import { addTab } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { playlistIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { nameOf } from './playlist-previews';
import { refreshList, startPlaylistsList } from './playlists-list';

provide(page, { refreshPlaylists: refreshList });

export function startPlaylists(): void {
  const { view } = addTab('playlists', 'Playlists', playlistIcon, 30);
  render(
    view,
    html`<div id="playlistDetail" hidden></div>
      <h1 class="view-large-title">Playlists</h1>
      <div class="playlists-ways">
        <form class="card" data-submit="create">
          <label class="label" for="newPlaylistName">Neue Playlist</label>
          <div class="line"><input class="field" id="newPlaylistName" placeholder="Name der Playlist" autocomplete="off" spellcheck="false" /><button class="btn">Erstellen</button></div>
        </form>
        <div class="card" id="playlistImport">
          <div class="label">Playlist übernehmen</div>
          <div class="line"><p class="hint">Von Spotify, Apple Music, Deezer oder YouTube – Link einfügen oder einfach hierher ziehen</p><button type="button" class="chip push" data-click="import">Übernehmen</button></div>
        </div>
      </div>
      <div id="playlistsList"></div>`,
  );
  handleActions(view, {
    create({ event }) {
      event.preventDefault();
      void page.createPlaylist();
    },
    import: () => window.KavoronImport?.open(),
    open: ({ element }) => void page.openPlaylist(nameOf(element)),
    menu: ({ event, element }) => page.openPlaylistMenu(event, nameOf(element)),
    retry: () => void page.refreshPlaylists(),
  });
  startPlaylistsList();
  view.addEventListener('again', () => page.closePlaylistDetail());
  view.addEventListener('shown', () => void page.refreshPlaylists());
  onUserChange(() => void page.refreshPlaylists());
  whenStarted(() => {
    byId('playlistImport').hidden = !window.KavoronImport;
  });
}
