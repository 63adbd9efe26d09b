/** The menu of a playlist: it opens by a right-click on whatever carries a playlist's mark, and by the "⋯" buttons. */
import './playlist-menu.css';
import type { TrackName } from '../../../shared/records';
import { wait } from '../../../shared/wait';
import { haptic } from '../../core/haptic';
import { page, provide, state } from '../../core/page';
import { joinFacts, t, tf } from '../../core/text';
import { hideTrackContextMenu } from '../../frame/track-menu/track-menu';
import { awaitMusic } from '../../player/playback/transport';
import { playList } from '../../player/queue/shuffle-and-repeat';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { resolveActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import {
  broadcastIcon,
  copyIcon,
  editIcon,
  moveIcon,
  playIcon,
  playlistIcon,
  queueIcon,
  shuffleIcon,
  trashIcon,
} from '../../ui/markup/icons';
import { append, html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { type OpenMenu, openMenu } from '../../ui/overlays/menu';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { heldTracks, readTracks } from '../library/track-lists';
import { isDetailShown } from '../playlist-detail/playlist-detail';
import { queueTracks, shuffleTracks } from '../playlists/play-playlist';
import { nameOf } from '../playlists/playlist-previews';
import { onPlaylistsChange, readPlaylists, recordOf, shownName } from '../playlists/playlist-store';
import { publishPlaylist } from '../playlists/publish-playlist';
import { openPlaylistFromSidebar } from '../playlists/sidebar-playlists';
import { deletePlaylist, duplicatePlaylist, movePlaylist, renamePlaylist } from './manage-playlists';

declare module '../../core/page' {
  interface PageOperations {
    /** Opens the menu below the button that was clicked. */
    openPlaylistMenu(event: Event, name: string): void;
    /** The same for the playlist whose tracks show. */
    openActivePlaylistMenu(event: Event): void;
  }
}

interface Entry {
  icon: Markup;
  text: string;
  run: (name: string) => unknown;
}

/** How long the server may take to say what is new in a playlist whose tracks are known, in milliseconds. */
const LONGEST_WAIT = 300;

/** Has the tracks played or queued: as they are now, or as they are known where the server is slow or away. */
const withTracks = (play: (tracks: readonly TrackName[]) => unknown) => async (name: string) => {
  const reading = readTracks(name);
  const late = wait(LONGEST_WAIT);
  if (heldTracks(name)?.length) await Promise.race([reading, late]);
  else await reading;
  const tracks = heldTracks(name);
  if (tracks?.length) {
    await play(tracks);
    return;
  }
  const { ok, error } = await reading;
  page.showToast(ok ? t('Playlist ist leer') : (error ?? t('Playlist konnte nicht geladen werden')));
};

/** Plays them, unless the user has chosen other music by the time they come. */
const playTracks = (play: (tracks: readonly TrackName[]) => unknown) => (name: string) => {
  const isWanted = awaitMusic();
  return withTracks((tracks) => isWanted() && play(tracks))(name);
};

export const playPlaylist = playTracks((tracks) => playList(tracks, 0));

const entries = {
  play: { icon: playIcon, text: 'Abspielen', run: playPlaylist },
  shuffle: { icon: shuffleIcon, text: 'Zufällig abspielen', run: playTracks(shuffleTracks) },
  queue: { icon: queueIcon, text: 'Zur Warteschlange hinzufügen', run: withTracks(queueTracks) },
  open: { icon: playlistIcon, text: 'Öffnen', run: openPlaylistFromSidebar },
  rename: { icon: editIcon, text: 'Umbenennen …', run: renamePlaylist },
  copy: { icon: copyIcon, text: 'Duplizieren …', run: duplicatePlaylist },
  move: { icon: moveIcon, text: 'In andere Playlist verschieben …', run: movePlaylist },
  radio: {
    icon: broadcastIcon,
    text: 'Als Radio senden',
    run: (name) => publishPlaylist(name, true, t('Playlist wird jetzt als Radio gesendet')),
  },
  silence: {
    icon: broadcastIcon,
    text: 'Radio-Sendung beenden',
    run: (name) => publishPlaylist(name, false, t('Radio-Sendung beendet')),
  },
  del: { icon: trashIcon, text: 'Playlist löschen', run: deletePlaylist },
} satisfies Record<string, Entry>;
type Action = keyof typeof entries;

/** What the menu offers, in groups. */
function actionsFor(name: string, record: PlaylistRecord | undefined): readonly Action[][] {
  const listening: Action[] = ['play', 'shuffle', 'queue'];
  const open: Action[] = isDetailShown() && state.activePlaylistName === name ? [] : ['open'];
  if (name === FAVORITES_PLAYLIST_NAME) return [listening, [...open, 'copy', 'move']];
  return [listening, [...open, 'rename', 'copy', 'move', record?.is_public ? 'silence' : 'radio'], ['del']];
}

/** The playlist that the menu is open for. */
let menuName: string | undefined;
let menu: OpenMenu | undefined;

function draw(): void {
  if (menuName === undefined) return;
  const record = recordOf(menuName);
  const groups = actionsFor(menuName, record).map(
    (actions) =>
      html`<div class="menu-line"></div>${actions.map((action) => {
        const { icon, text } = entries[action];
        return html`<button type="button" class="menu-item ${action === 'del' && 'danger'}" data-click="${action}">${icon}<span>${t(text)}</span></button>`;
      })}`,
  );
  redraw(
    byId('playlistContextMenu'),
    html`<div class="playlist-menu-head no-i18n"><b>${shownName(menuName)}</b><span>${record && joinFacts(tf('{0} Titel', record.count), record.is_public && t('wird gesendet'))}</span></div>${groups}`,
  );
}

function hideMenu(): void {
  menu?.close();
}

function showMenu(x: number, y: number, name: string): void {
  hideTrackContextMenu();
  hideMenu();
  menuName = name;
  draw();
  menu = openMenu(byId('playlistContextMenu'), x, y, () => {
    menuName = undefined;
  });
  haptic();
  void readPlaylists();
}

function run(action: string): void {
  const name = menuName;
  const entry = Object.entries(entries).find(([key]) => key === action)?.[1];
  hideMenu();
  if (name !== undefined) void entry?.run(name);
}

/** The width that the menu needs to the left of its button. */
const WIDTH = 240;

provide(page, {
  openPlaylistMenu(event, name) {
    event.preventDefault();
    const button = event.target instanceof Element ? event.target.closest('button') : null;
    const { right = 0, bottom = 0 } = button?.getBoundingClientRect() ?? {};
    if (button) showMenu(right - WIDTH, bottom + 4, name);
    else if (event instanceof MouseEvent) showMenu(event.clientX, event.clientY, name);
  },
  openActivePlaylistMenu(event) {
    if (state.activePlaylistName !== null) page.openPlaylistMenu(event, state.activePlaylistName);
  },
});

export function startPlaylistMenu(): void {
  append(document.body, html`<div class="menu" id="playlistContextMenu"></div>`);
  resolveActions(byId('playlistContextMenu'), (action) => () => run(action));
  document.addEventListener('contextmenu', (event) => {
    const marked = event.target instanceof Element && event.target.closest<HTMLElement>('[data-pl]');
    if (!marked) return;
    event.preventDefault();
    showMenu(event.clientX, event.clientY, nameOf(marked));
  });
  for (const type of ['blur', 'resize']) window.addEventListener(type, hideMenu);
  onPlaylistsChange(draw);
}
