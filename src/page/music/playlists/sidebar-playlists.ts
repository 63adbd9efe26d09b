/** The user's playlists in the sidebar, folded away below the tab until its arrow is clicked. */
import './sidebar-playlists.css';
import { haptic } from '../../core/haptic';
import { page } from '../../core/page';
import { t } from '../../core/text';
import { addSidebarBox } from '../../frame/sidebar/sidebar';
import { openView } from '../../frame/views/views';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { chevronDownIcon, heartFilledIcon, playlistIcon } from '../../ui/markup/icons';
import { create, html } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';
import { createPreviews, markOf, nameOf, showCover } from './playlist-previews';
import { heldPlaylists, onPlaylistsChange, readPlaylists, shownName } from './playlist-store';

let open = false;
/** Whether the last request was refused. */
let failed = false;

const preview = createPreviews((entry, tracks) => {
  if (nameOf(entry) !== FAVORITES_PLAYLIST_NAME) showCover(entry.querySelector('.cover'), tracks);
});

/** The likes first, also before the first like. */
function names(): string[] {
  const others = (heldPlaylists() ?? [])
    .map(({ name }) => name)
    .filter((name) => name !== FAVORITES_PLAYLIST_NAME);
  return [FAVORITES_PLAYLIST_NAME, ...others];
}

function draw(): void {
  if (!open) return;
  const list = byId('sidebarPlaylists');
  redraw(
    list,
    html`${names().map((name) => {
      const isLikes = name === FAVORITES_PLAYLIST_NAME;
      return html`<button type="button" class="tab-btn no-i18n" data-pl="${markOf(name)}" data-click="open"><span class="cover ${isLikes && 'likes'}">${isLikes ? heartFilledIcon : playlistIcon}</span><span class="cut">${shownName(name)}</span></button>`;
    })}${failed && !heldPlaylists() && html`<p class="hint">${t('Playlists konnten nicht geladen werden')}</p>`}`,
  );
  for (const entry of list.querySelectorAll<HTMLElement>('[data-pl]')) preview(entry);
}

function toggleSidebarPlaylists(): void {
  haptic(8);
  open = !open;
  const toggle = byId('sidebarPlaylistsToggle');
  toggle.ariaExpanded = String(open);
  byId('sidebarPlaylists').hidden = !open;
  draw();
  if (open) void loadSidebarPlaylists();
}

/** Calls up the playlists' view with one of them open. */
export function openPlaylistFromSidebar(name: string): void {
  openView('playlists');
  void page.openPlaylist(name);
}

async function loadSidebarPlaylists(): Promise<void> {
  const { ok } = await readPlaylists();
  failed = !ok;
  if (failed) draw();
}

export function startSidebarPlaylists(): void {
  const toggle = create(
    html`<button type="button" class="icon-btn small full-only" id="sidebarPlaylistsToggle" aria-expanded="false" aria-controls="sidebarPlaylists" aria-label="Playlists in der Seitenleiste">${chevronDownIcon}</button>`,
  );
  toggle.addEventListener('click', toggleSidebarPlaylists);
  addSidebarBox(toggle, 31);

  const list = create(html`<div class="full-only" id="sidebarPlaylists" hidden></div>`);
  handleActions(list, { open: ({ element }) => openPlaylistFromSidebar(nameOf(element)) });
  addSidebarBox(list, 32);
  onPlaylistsChange(draw);
}
