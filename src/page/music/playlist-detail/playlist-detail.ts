/** One playlist with its tracks, to play, to sort, to thin out and to publish. */
import type { TrackName } from '../../../shared/records';
import { haptic } from '../../core/haptic';
import { page, provide, state, wrap } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { playList } from '../../player/queue/shuffle-and-repeat';
import type { GrowingList } from '../../ui/lists/growing-list';
import { startRowDrag } from '../../ui/lists/row-drag';
import { handleActions, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { html, render } from '../../ui/markup/markup';
import { smartShuffle } from '../instant/smart-shuffle';
import { ensureLibraryMeta } from '../library/library-copy';
import { changeTracks, heldTracks, onTracksChange, readTracks } from '../library/track-lists';
import { shuffleTracks } from '../playlists/play-playlist';
import { markOf } from '../playlists/playlist-previews';
import { onPlaylistsChange, readPlaylists, recordOf } from '../playlists/playlist-store';
import { previewInList } from '../playlists/playlists-list';
import { publishPlaylist } from '../playlists/publish-playlist';
import { drawHead, headMarkup, showPublished } from './playlist-head';
import { noteProblem, renderPlaylistDetailTracks, startDetailRows } from './playlist-rows';

declare module '../../core/page' {
  interface PageOperations {
    openPlaylist(name: string): Promise<void>;
    closePlaylistDetail(): void;
  }
}

let list: GrowingList | undefined;

function draw(): void {
  const { activePlaylistName: name, playlistViewTracks: tracks } = state;
  if (name === null) return;
  drawHead(name, tracks);
  renderPlaylistDetailTracks();
}

function showTracks(name: string): void {
  if (state.activePlaylistName !== name) return;
  state.playlistViewTracks = heldTracks(name) ?? [];
  draw();
}

const turn = createTurns();

/** Brings the open playlist up to date, and says what went wrong, if something did. */
async function loadTracks(): Promise<void> {
  const name = state.activePlaylistName;
  if (name === null) return;
  const isCurrent = turn();
  const [{ ok, error, tracks }, playlists] = await Promise.all([readTracks(name), readPlaylists()]);
  if (!isCurrent()) return;
  if (playlists.ok && !recordOf(name) && tracks.length === 0) {
    page.closePlaylistDetail();
    page.showToast(t('Diese Playlist gibt es nicht mehr'));
    return;
  }
  const problem = ok ? undefined : (error ?? t('Playlist konnte nicht geladen werden'));
  noteProblem(problem);
  if (problem && heldTracks(name)) page.showToast(problem);
  draw();
}

/** Whether a playlist is open and showing. */
export const isDetailShown = () =>
  state.activePlaylistName !== null && byId('view-playlists').classList.contains('active');

/** Shows the change at once; when the server refuses, it goes back and the user hears why. */
async function edit(
  change: { order: readonly TrackName[] } | { remove: TrackName },
  failure: string,
): Promise<void> {
  const list = state.activePlaylistName;
  if (list === null) return;
  const { ok, error, unanswered } = await changeTracks({ list, ...change });
  if (ok || unanswered) return;
  page.showToast(error ?? t(failure));
  await readTracks(list);
}

function moveTrack(from: number, to: number): void {
  const { playlistViewTracks: tracks } = state;
  const name = tracks[from];
  if (name === undefined || tracks[to] === undefined) return;
  haptic(12);
  const order = tracks.toSpliced(from, 1).toSpliced(to, 0, name);
  void edit({ order }, 'Reihenfolge konnte nicht gespeichert werden');
}

function removeFromPlaylist(index: number): void {
  const remove = state.playlistViewTracks[index];
  if (remove !== undefined) void edit({ remove }, 'Titel konnte nicht entfernt werden');
}

/** Delete removes the track, Alt and an arrow key move it. */
function onRowKey(event: KeyboardEvent, index: number): void {
  const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
  if (event.key === 'Delete') removeFromPlaylist(index);
  else if (step && event.altKey) moveTrack(index, index + step);
  else return;
  event.preventDefault();
  const last = state.playlistViewTracks.length - 1;
  const row = list?.reach(Math.max(0, Math.min(last, index + (event.altKey ? (step ?? 0) : 0))));
  row?.focus();
}

function dragTrack(event: Event, from: number): void {
  if (!(event instanceof PointerEvent) || event.button !== 0 || !list) return;
  const { playlistViewTracks: tracks } = state;
  const height = list.reach(from)?.offsetHeight ?? 0;
  const sortable = {
    container: byId('playlistTracks'),
    scroller: byId('views'),
    first: 0,
    last: tracks.length - 1,
    topOf: (index: number) => index * height,
    rowAt: list.reach,
  };
  startRowDrag(sortable, event, from, (to, letGo) => {
    letGo();
    // Another list may have come meanwhile, in which these places mean nothing.
    if (state.playlistViewTracks !== tracks) return;
    moveTrack(from, to);
    list?.reach(to)?.focus();
  });
}

/** How far the list of playlists was scrolled when one of them was opened. */
let listPosition = 0;

async function togglePlaylistPublish(wanted: boolean): Promise<void> {
  const name = state.activePlaylistName;
  const done = wanted ? 'Playlist ist jetzt als Sender öffentlich' : 'Playlist ist nicht mehr öffentlich';
  if (name !== null) await publishPlaylist(name, wanted, t(done));
}

provide(page, {
  async openPlaylist(name) {
    state.activePlaylistName = name;
    noteProblem(undefined);
    const [views, playlists] = [byId('views'), byId('playlistsList')];
    const comesFromList = playlists.contains(document.activeElement);
    if (!playlists.hidden) listPosition = views.scrollTop;
    playlists.hidden = true;
    byId('playlistDetail').hidden = false;
    views.scrollTop = 0;
    if (comesFromList) byId('playlistBack').focus();
    showTracks(name);
    void ensureLibraryMeta().then(draw);
    await loadTracks();
  },
  closePlaylistDetail() {
    const name = state.activePlaylistName;
    if (name === null) return;
    state.activePlaylistName = null;
    turn();
    const [detail, playlists] = [byId('playlistDetail'), byId('playlistsList')];
    const hadKeyboard = detail.contains(document.activeElement);
    detail.hidden = true;
    playlists.hidden = false;
    byId('views').scrollTop = listPosition;
    const row = playlists.querySelector<HTMLElement>(`[data-pl="${CSS.escape(markOf(name))}"]`);
    if (!row) return;
    previewInList(row);
    if (hadKeyboard) row.focus({ preventScroll: true });
  },
});

export function startPlaylistDetail(): void {
  const detail = byId('playlistDetail');
  render(
    detail,
    html`${headMarkup}<div class="wide-rows" id="playlistTracks"></div><div class="wide-rows" id="playlistNote"></div>`,
  );
  handleActions(detail, {
    back: () => page.closePlaylistDetail(),
    options: ({ event }) => page.openActivePlaylistMenu(event),
    play: ({ index }) => void playList(state.playlistViewTracks, index),
    shuffle: () => void shuffleTracks(state.playlistViewTracks),
    smart: () => void smartShuffle({ names: state.playlistViewTracks }),
    publish: () => void togglePlaylistPublish(byId('playlistPublish', HTMLInputElement).checked),
    remove(call) {
      if (!isSecondClick(call)) removeFromPlaylist(call.index);
    },
    drag: ({ event, index }) => dragTrack(event, index),
    key({ event, index }) {
      if (event instanceof KeyboardEvent) onRowKey(event, index);
    },
    retry: () => void loadTracks(),
    // A press on the handle isn't meant for the row.
    stay: () => {},
  });
  list = startDetailRows();
  const refreshList = wrap(page, 'refreshPlaylists', async () => {
    await Promise.all([refreshList(), isDetailShown() && loadTracks()]);
  });
  onTracksChange(showTracks);
  onPlaylistsChange(showPublished);
  onUserChange(() => page.closePlaylistDetail());
}
