/** The list of the user's playlists, and the card that makes a new one. */

import { API, page } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { walkWithKeys } from '../../ui/lists/list-keys';
import { nameRow } from '../../ui/lists/row-names';
import { waitingNote, waitingRows } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { heartFilledIcon, moreIcon, playlistIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { ensureLibraryMeta } from '../library/library-copy';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { holdTracks } from '../library/track-lists';
import { totalsText } from '../library/track-totals';
import { changePlaylists, has } from './playlist-changes';
import { createPreviews, markOf, nameOf, showCover } from './playlist-previews';
import { changeHeld, heldPlaylists, onPlaylistsChange, readPlaylists, shownName } from './playlist-store';

declare module '../../core/page' {
  interface PageOperations {
    /** Brings the playlists' view up to date, also the playlist that is open there. */
    refreshPlaylists(): Promise<void>;
  }
}

export const previewInList = createPreviews((row, tracks) => {
  showCover(row.querySelector('.cover'), tracks);
  const text = row.querySelector('.row-sub');
  if (text) text.textContent = totalsText(tracks);
});

function row({ name, count, is_public }: PlaylistRecord): Markup {
  const isLikes = name === FAVORITES_PLAYLIST_NAME;
  return html`<div class="row" tabindex="-1" data-pl="${markOf(name)}" data-click="open">
    <span class="cover ${isLikes && 'likes'}">${isLikes ? heartFilledIcon : playlistIcon}</span>
    <span class="row-text no-i18n"><span class="row-title">${shownName(name)}</span><span class="row-sub">${tf('{0} Titel', count)}</span></span>
    ${is_public && html`<span class="badge accent">${t('Sender')}</span>`}
    <button type="button" class="icon-btn small" tabindex="-1" data-click="menu" title="Optionen (oder Rechtsklick)">${moreIcon}</button>
  </div>`;
}

/** Why there is no list. */
let problem: string | undefined;

function note(): Markup {
  if (heldPlaylists()) {
    return html`<div class="empty">${playlistIcon}<h3>${t('Noch keine Playlists')}</h3><p>${t('Gib oben einen Namen ein, und deine erste Playlist ist da.')}</p></div>`;
  }
  return problem === undefined ? waitingRows(t('Lädt …')) : waitingNote(problem);
}

const rows = () => [...byId('playlistsList').querySelectorAll<HTMLElement>('[data-pl]')];

function draw(): void {
  const playlists = heldPlaylists() ?? [];
  const list = byId('playlistsList');
  const focused = list.querySelector(':focus');
  // Without playlists it would be a stop of the Tab key that nobody sees.
  list.tabIndex = playlists.length > 0 && !focused ? 0 : -1;
  redraw(list, playlists.length > 0 ? html`${playlists.map(row)}` : note());
  for (const element of rows()) {
    previewInList(element);
    nameRow(element);
    // The keyboard stays where it was.
    if (!focused || focused.isConnected || nameOf(element) !== nameOf(focused)) continue;
    (focused.matches('button') ? element.querySelector('button') : element)?.focus({ preventScroll: true });
  }
}

/** Reads the list anew; what shows stays until the answer comes, and also when none comes. */
export async function refreshList(): Promise<void> {
  const { ok, error } = await readPlaylists();
  problem = ok ? undefined : (error ?? t('Playlists konnten nicht geladen werden'));
  if (ok) return;
  if (heldPlaylists()) page.showToast(problem ?? '');
  else draw();
}

let creating = false;

/** Makes a playlist with the name that was typed. */
export async function createPlaylist(): Promise<void> {
  const field = byId('newPlaylistName', HTMLInputElement);
  const name = field.value.trim();
  if (!name) {
    field.focus();
    return;
  }
  if (creating) return;
  creating = true;
  const button = field.parentElement?.querySelector('.btn');
  button?.classList.add('busy');
  const { ok, error } = await changePlaylists(
    [name],
    () => API.createPlaylist(name),
    (playlists) => has(playlists, name),
  );
  button?.classList.remove('busy');
  creating = false;
  if (ok) {
    if (field.value.trim() === name) field.value = '';
    holdTracks(name, []);
    changeHeld((held) => [...held, { name, count: 0, is_public: false }]);
  } else page.showToast(error ?? t('Playlist konnte nicht erstellt werden'));
  await page.refreshPlaylists();
}

export function startPlaylistsList(): void {
  const list = byId('playlistsList');
  walkWithKeys(
    list,
    {
      show: () => {},
      reach: (index) => rows()[index],
      indexOf: (element) => rows().findIndex((each) => each.contains(element)),
    },
    () => rows().length,
    () => getComputedStyle(list).gridTemplateColumns.split(' ').length,
  );
  onPlaylistsChange(draw);
  onUserChange(() => {
    byId('newPlaylistName', HTMLInputElement).value = '';
  });
  draw();
  // The lengths of playlists come from the library.
  list.closest('.view')?.addEventListener('shown', () => void ensureLibraryMeta().then(draw));
}
