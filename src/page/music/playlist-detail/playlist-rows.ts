/** The rows of the open playlist. */
import type { TrackName } from '../../../shared/records';
import { provide, state } from '../../core/page';
import { t } from '../../core/text';
import { isPlayingTrack, onPlayingChange } from '../../player/playback/what-plays';
import { cover, playingBars, throttledLoadCovers } from '../../ui/lists/covers';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { waitingNote, waitingRows } from '../../ui/lists/waiting';
import { byId } from '../../ui/markup/elements';
import { closeIcon, dragIcon, noteIcon } from '../../ui/markup/icons';
import { html, type Markup } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { heldTracks } from '../library/track-lists';
import { trackColumns, trackText } from '../library/track-row';
import { createWarming } from '../library/warm-first';

declare module '../../core/page' {
  interface PageState {
    /** The playlist whose tracks are drawn; null while none is open. */
    activePlaylistName: string | null;
    /** The tracks of the drawn rows; each change puts another list in its place. */
    playlistViewTracks: readonly TrackName[];
  }
}
provide(state, { activePlaylistName: null, playlistViewTracks: [] });

/** Why the tracks couldn't be loaded. */
let problem: string | undefined;

function row(index: number): Markup {
  const name = state.playlistViewTracks[index] ?? '';
  const file = state.libraryMetaMap.get(name) ?? { name };
  const isPlaying = isPlayingTrack(name);
  return html`<div class="row ${isPlaying && 'playing'}" tabindex="-1" data-click="play ${index}" data-keydown="key ${index}">
    ${cover(name, isPlaying && playingBars)}
    ${trackText(file)}${trackColumns(file)}
    <span class="row-actions">
      <button type="button" class="icon-btn small" tabindex="-1" data-click="remove ${index}" title="Aus der Playlist entfernen">${closeIcon}</button>
      <button type="button" class="icon-btn small handle" tabindex="-1" data-click="stay" data-pointerdown="drag ${index}" title="Ziehen zum Verschieben (Alt + ↑ ↓)">${dragIcon}</button>
    </span>
  </div>`;
}

/** What stands in place of rows. */
function note(): Markup {
  if (!heldTracks(state.activePlaylistName ?? '')) {
    return problem === undefined ? waitingRows(t('Lädt Musik...')) : waitingNote(problem);
  }
  const text =
    'Noch keine Titel in dieser Playlist – bei einem Song Rechtsklick oder ⋯, dann „Zu Playlist hinzufügen“';
  return html`<div class="empty">${noteIcon}<p>${t(text)}</p></div>`;
}

/** Says in place of rows why there are none. */
export function noteProblem(text: string | undefined): void {
  problem = text;
}

let list: GrowingList | undefined;
const warmFirst = createWarming();

export function renderPlaylistDetailTracks(): void {
  const count = state.playlistViewTracks.length;
  warmFirst(state.playlistViewTracks);
  list?.show(count);
  redraw(byId('playlistNote'), count > 0 ? html`` : note());
}

export function startDetailRows(): GrowingList {
  onPlayingChange(() => {
    if (state.activePlaylistName !== null) renderPlaylistDetailTracks();
  });
  list = createGrowingList(byId('playlistTracks'), row, throttledLoadCovers);
  return list;
}
