/** The shelf of the user's playlists, the likes first: a press opens one, its button plays it. */

import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { heartFilledIcon, playIcon, playlistIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { playPlaylist } from '../playlist-menu/playlist-menu';
import { createPreviews, markOf, nameOf, showCover } from '../playlists/playlist-previews';
import { heldPlaylists, onPlaylistsChange, readPlaylists, shownName } from '../playlists/playlist-store';
import { openPlaylistFromSidebar } from '../playlists/sidebar-playlists';
import { showTiles } from './shelves';

const ID = 'homePlaylists';

const isLikes = ({ name }: PlaylistRecord) => name === FAVORITES_PLAYLIST_NAME;

const preview = createPreviews((tile, tracks) => {
  if (nameOf(tile) !== FAVORITES_PLAYLIST_NAME) showCover(tile.querySelector('.cover'), tracks);
});

function tile(playlist: PlaylistRecord): Markup {
  const { name, count } = playlist;
  const shown = shownName(name);
  return html`<div class="tile no-i18n" role="button" tabindex="-1" data-pl="${markOf(name)}" data-click="open" title="${shown}">
    <span class="cover ${isLikes(playlist) && 'likes'}">${isLikes(playlist) ? heartFilledIcon : playlistIcon}
      ${count > 0 && html`<span class="play-btn" data-click="play" data-once title="${t('Abspielen')}">${playIcon}</span>`}</span>
    <span class="row-title">${shown}</span><span class="row-sub">${tf('{0} Titel', count)}</span>
  </div>`;
}

function draw(): void {
  const playlists = heldPlaylists();
  if (!playlists) return;
  showTiles(ID, [...playlists.filter(isLikes), ...playlists.filter((each) => !isLikes(each))].map(tile));
  for (const element of byId(ID).querySelectorAll<HTMLElement>('[data-pl]')) preview(element);
}

export async function loadHomePlaylists(): Promise<void> {
  if (!document.getElementById(ID)) return;
  const { ok } = await readPlaylists().catch(() => ({ ok: false }));
  if (!ok && !heldPlaylists()) showTiles(ID, []);
}

export function startPlaylistShelf(): void {
  handleActions(byId(ID), {
    open: ({ element }) => openPlaylistFromSidebar(nameOf(element)),
    play: ({ element }) => void playPlaylist(nameOf(element)),
  });
  onPlaylistsChange(draw);
  onUserChange(() => showTiles(ID, []));
}
