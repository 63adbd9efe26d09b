/** The library: the user's likes and own files, to search, to sort and to play. */
import './library.css';
import { state } from '../../core/page';
import { onSignInChange, onUserChange } from '../../core/session';
import { whenLoaded, whenOffered } from '../../core/started';
import { showTrackContextMenu } from '../../frame/track-menu/track-menu';
import { addTab } from '../../frame/views/views';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { chooseChip, joinStops } from '../../ui/controls/chips';
import { type ActionCall, handleActions, isSecondClick } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { arrowDownIcon, heartIcon, searchIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { addLibraryActions } from './library-actions';
import { onLibraryChange } from './library-copy';
import { libraryHead } from './library-head';
import { drawLibrary, startLibraryList } from './library-list';
import { allFilesToLikes, setLibraryMode, syncLibraryModeChips } from './library-modes';
import { NEWEST_FIRST, type SortField, wanted } from './library-order';
import { likesLoaded, loadLikesCopy, onLikesChange, refreshFavoritesCache, toggleFavorite } from './likes';
import { chooseMusicFolder } from './phone-files';
import { refreshLibrary } from './refresh-library';
import { toggleLike } from './song-likes';

const SORTS: readonly [field: SortField, text: string][] = [
  ['name', 'A-Z'],
  ['duration', 'Länge'],
  ['date', 'Datum'],
];

function loadLikes(): void {
  if (likesLoaded()) return;
  loadLikesCopy();
  void refreshFavoritesCache();
}

/** After a choice of the user the list begins at its top. */
function drawFromTop(): void {
  byId('views').scrollTop = 0;
  void drawLibrary();
}

function onLibrarySearchInput(): void {
  wanted.query = byId('librarySearch', HTMLInputElement).value.trim().toLowerCase();
  drawFromTop();
}

export function setLibrarySort(field: SortField): void {
  const { field: former, dir } = wanted.sort;
  const first = field === 'name' ? 1 : -1;
  wanted.sort = { field, dir: field !== former ? first : dir === 1 ? -1 : 1 };
  showSort();
  drawFromTop();
}

function showSort(): void {
  const { field, dir } = wanted.sort;
  const picker = byId('librarySort');
  picker.classList.toggle('rising', dir === 1);
  chooseChip(picker, field);
}

export function startLibrary(): void {
  const { view } = addTab('library', 'Lieblingssongs', heartIcon, 20);
  render(
    view,
    html`${libraryHead}
      <div class="library-tools">
        <div class="search">${searchIcon}<input id="librarySearch" type="search" data-input="search" placeholder="Songs durchsuchen..." spellcheck="false" /></div>
        <div class="tabs" id="libraryModes" hidden>
          <button type="button" class="chip no-i18n" id="libModeLikes" data-click="mode likes"></button>
          <button type="button" class="chip no-i18n" id="libModeFiles" data-click="mode files"></button>
        </div>
        <div class="tabs" id="librarySort">${SORTS.map(
          ([field, text]) =>
            html`<button type="button" class="chip" data-value="${field}" data-click="sort ${field}">${text}${arrowDownIcon}</button>`,
        )}</div>
      </div>
      <div class="wide-rows" id="libraryList"><div id="libraryRows"></div><div id="libraryNote"></div></div>`,
  );
  const nameAt = (index: number) => state.libraryTracks[index];
  const openMenu = ({ event, index }: ActionCall) => {
    const name = nameAt(index);
    if (!name || !(event instanceof MouseEvent)) return;
    event.preventDefault();
    showTrackContextMenu(event, name);
  };
  handleActions(view, {
    'play-library': ({ index }) => {
      if (nameAt(index)) void playList(state.libraryTracks, index);
    },
    'toggle-favorite': (call) => {
      const name = nameAt(call.index);
      if (!name || isSecondClick(call)) return;
      // Among the likes, one that is listed twice can lose either row.
      if (wanted.mode === 'likes') void toggleFavorite(name);
      else toggleLike(name);
    },
    menu: openMenu,
    mode: ({ argument }) => setLibraryMode(argument === 'files' ? 'files' : 'likes'),
    'all-to-likes': () => void allFilesToLikes(),
    import: () => whenOffered('KavoronImport', (dialog) => dialog.open()),
    'smart-shuffle': () => void window.KavoronSofort?.smartShuffle(),
    folder: () => void chooseMusicFolder(),
    search: onLibrarySearchInput,
    sort: ({ argument }) => {
      const sort = SORTS.find(([field]) => field === argument);
      if (sort) setLibrarySort(sort[0]);
    },
    retry: () => void refreshLibrary(true),
  });
  for (const id of ['libraryModes', 'librarySort']) joinStops(byId(id));
  startLibraryList();
  addLibraryActions();
  showSort();
  syncLibraryModeChips();
  const redraw = () => {
    syncLibraryModeChips();
    void drawLibrary();
  };
  onLikesChange(redraw);
  onLibraryChange(redraw);
  onUserChange(() => {
    byId('librarySearch', HTMLInputElement).value = wanted.query = '';
    wanted.sort = NEWEST_FIRST;
    showSort();
    setLibraryMode('likes');
  });
  // Hearts all over the page ask for the likes, long before this view shows.
  onSignInChange((user) => {
    if (user) whenLoaded(loadLikes);
  });
  view.addEventListener('shown', () => void refreshLibrary(true));
}
