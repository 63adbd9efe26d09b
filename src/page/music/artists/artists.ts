/**
 * The page of an artist, which covers the window: the newest release, the best-known songs, albums, similar artists, and
 * what the user owns of them. From artist to artist it keeps the way back.
 */
import './artists.css';
import type { TrackName } from '../../../shared/records';
import { splitArtistTitle } from '../../../shared/track-name';
import { page, provide } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { showTrackContextMenu } from '../../frame/track-menu/track-menu';
import { onPlayingChange } from '../../player/playback/what-plays';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html, render, setBackground } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { openAlbumPanel } from '../albums/albums';
import { handleFeedItems } from '../for-you/feed-actions';
import { bindFeedItems, feedMarkup, showFeedItems } from '../for-you/feed-items';
import type { FeedItems } from '../for-you/feed-records';
import { leaf, markPlaying, startShelves } from '../home/shelves';
import { userSongs } from '../library/user-songs';
import { shuffleTracks } from '../playlists/play-playlist';
import { stopPreview } from '../previews/previews';
import { factsOf, newestCard, ownRow, pageMarkup, waitingSongs } from './artist-markup';
import { type ArtistKey, type ArtistReply, askArtist, knownArtist } from './artist-record';
import { createRowGrid, type RowGrid } from './row-grid';
import { startWaysToArtists } from './ways-to-artists';

/**
 * Shows an artist's page as a layer over the window and leads from artist to artist.
 * `openArtistPage` notes the visit being left in `former` and calls `load`, which draws a
 * remembered reply, or else a waiting page that the server's answer replaces unless a later turn
 * has begun. What is drawn also stands in `artistPage`, from which the click handlers take songs
 * and albums by index, so the two have to change together. `startArtists` must run first, as it
 * inserts the elements and creates both grids.
 */
declare module '../../core/page' {
  interface PageOperations {
    /** What the caller knows of the artist shows until the rest has come. */
    openArtistPage(name: string, id?: string | number, picture?: string): void;
  }
}

interface Visit extends ArtistKey {
  /** How far the page was scrolled when the user went on. */
  scrolled: number;
}

/** Whose page is open, and whose the user came from, the last one at the end. */
let shown: ArtistKey | undefined;
let former: Visit[] = [];
/**
 * Undefined while an unknown artist is loading; the handlers then work with empty lists.
 */
let artistPage: ArtistReply | undefined;
/**
 * Does nothing until an opening puts in the function that `openLayer` returns.
 */
let leaveLayer = () => {};
let topGrid: RowGrid | undefined;
let ownGrid: RowGrid | undefined;

/**
 * Shared by waiting and failed pages, so copy it with a spread and never change it in place.
 */
const EMPTY: ArtistReply = {
  artist: { name: '' },
  albums: [],
  top: [],
  listeners_also: [],
  related: [],
  in_library: [],
};

function drawHead({ name, picture }: ArtistKey, line: string): void {
  // The name stands twice, in the head and in the bar.
  for (const place of [byId('artistName'), ...byId('artistBar').children]) place.textContent = name;
  byId('artistLine').textContent = line;
  setBackground(byId('artistPicture'), picture);
}

/**
 * Reads `artistPage` at the moment of the call, so that must be set before the sections are drawn.
 */
const topSongs = (): FeedItems => ({ look: 'rows', items: artistPage?.top ?? [] });

function showShelf(id: string, feedItems: FeedItems): void {
  // The heading belongs to the section, so hiding only the list would leave a title over nothing.
  byId(`${id}Section`).hidden = feedItems.items.length === 0;
  showFeedItems(byId(id), feedItems);
}

/** Draws all that lies below the head. */
function drawSections({ artist, albums, listeners_also: listeners, related, in_library: own }: ArtistReply) {
  // The first album is the newest and gets the card; the shelf starts at the second, so with three
  // albums it shows two.
  const [newest] = albums;
  // Both buttons play the user's own tracks, so without any there is nothing to offer.
  byId('artistActions').hidden = own.length === 0;
  byId('artistNewest').hidden = !newest;
  render(byId('artistNewest'), html`${newest && newestCard(newest)}`);
  topGrid?.show(feedMarkup(topSongs()));
  showShelf('artistAlbums', { look: 'albums', items: albums.slice(1), artist: artist.name });
  byId('artistListenersTitle').textContent = tf('Hörer von {0} hören auch', artist.name);
  showShelf('artistListeners', { look: 'artists', items: listeners });
  showShelf('artistRelated', { look: 'artists', items: related });
  ownGrid?.show(own.map(ownRow));
}

function draw(reply: ArtistReply): void {
  artistPage = reply;
  // The reply is spread last and wins: a page opened as "b" gets the name "B". A picture that only
  // the caller knew stays.
  drawHead({ ...shown, ...reply.artist }, factsOf(reply));
  // Takes away the waiting rows or an earlier error.
  render(byId('artistNote'), html``);
  drawSections(reply);
}

const turn = createTurns();

async function load(artist: ArtistKey, scrolled = 0): Promise<void> {
  // Taken even if the artist is known, so that an older request can't draw over the page.
  const isCurrent = turn();
  const back = byId('artistBack');
  // Depends on `former`, which callers therefore have to change before they call `load`.
  back.title = former.length > 0 ? t('Zurück') : t('Zurück (Esc)');
  shown = artist;
  const known = knownArtist(artist);
  if (known) draw(known);
  else {
    artistPage = undefined;
    drawHead(artist, t('Lädt …'));
    drawSections(EMPTY);
    render(byId('artistNote'), waitingSongs);
  }
  // Set after drawing, since the browser limits the position to the height of the content.
  byId('artistBody').scrollTop = scrolled;
  // A remembered reply is final here; the server isn't asked again.
  if (known) return;
  const reply = await askArtist(artist);
  // The user has gone on or closed the page. `askArtist` has kept a good reply all the same.
  if (!isCurrent()) return;
  if (typeof reply !== 'string') return draw(reply);
  // What the user owns of them is there all the same.
  const own = { ...EMPTY, artist: { name: artist.name }, in_library: ownTracksOf(artist) };
  // Done step by step and not through `draw`, which would empty the note. Nothing of this is
  // remembered, so a retry asks the server again.
  artistPage = own;
  drawHead(artist, factsOf(own));
  drawSections(own);
  render(byId('artistNote'), waitingNote(reply));
}

function ownTracksOf({ name }: ArtistKey): TrackName[] {
  // Songs without an artist would be theirs.
  if (!name) return [];
  // Upper and lower case don't matter, but the whole name has to match. The id plays no part.
  const isTheirs = (track: TrackName) => splitArtistTitle(track).artist.toLowerCase() === name.toLowerCase();
  return [...userSongs().values()].filter(isTheirs);
}

const isOpen = () => byId('fyArtistPage').classList.contains('show');

provide(page, {
  openArtistPage(name, id, picture) {
    // Either is enough: with an id the server is asked by that and not by the name.
    if (!name && !id) return;
    const element = byId('fyArtistPage');
    if (isOpen() && shown) {
      // A song's menu may lead to the page on which it stands.
      const isOther = !name || name.toLowerCase() !== byId('artistName').textContent?.toLowerCase();
      // Before `load`, which overwrites both `shown` and the scroll position.
      if (isOther) former.push({ ...shown, scrolled: byId('artistBody').scrollTop });
      // What led here goes with the page that it stood on.
      element.focus({ preventScroll: true });
    } else {
      // A fresh opening begins a new way, so going back from it closes the page.
      former = [];
      element.classList.add('show');
      leaveLayer = openLayer(closeArtistPage, { level: 'page', element });
    }
    void load({ name, id, picture });
  },
});

function closeArtistPage(): void {
  // A change of user calls this also when no page is open.
  if (!isOpen()) return;
  // Makes a request under way outdated, so that its answer doesn't draw into the closed page.
  turn();
  former = [];
  byId('fyArtistPage').classList.remove('show');
  leaveLayer();
  stopPreview();
}

function goBack(): void {
  const last = former.pop();
  // Nothing is pushed here, so each step back shortens the way by one.
  if (last) void load(last, last.scrolled);
  else closeArtistPage();
}

function openNewest(): void {
  const [album] = artistPage?.albums ?? [];
  // The album goes along as what is already known, so its title can show before the panel's own
  // request is answered.
  if (album) openAlbumPanel(album.id, album);
}

export function startArtists(): void {
  const element = create(pageMarkup());
  // The grids and handlers below need the page in the document.
  byId('fsPlayer').after(element);
  const [top, own] = [byId('artistTop'), byId('artistOwn')];
  // Calls `topSongs` anew each time, so the grid is bound to the artist shown then and not to the
  // one at the start.
  topGrid = createRowGrid(top, (grid) => bindFeedItems(grid, topSongs()));
  ownGrid = createRowGrid(own, (grid) => {
    throttledLoadCovers(grid);
    markPlaying(grid);
  });
  startShelves(element);
  handleFeedItems(element);
  handleActions(element, {
    back: goBack,
    retry: () => shown && void load(shown),
    leaf: ({ element: arrow, index }) => leaf(arrow, index),
    // The argument is the id of the grid whose button was pressed; anything but `artistTop` means
    // the user's own songs.
    all: ({ argument }) => (argument === 'artistTop' ? topGrid : ownGrid)?.toggle(),
    play: () => void playList(artistPage?.in_library ?? [], 0),
    shuffle: () => void shuffleTracks(artistPage?.in_library ?? []),
    // The index counts in `in_library`, in the order in which `ownRow` drew it.
    own: ({ index }) => void playList(artistPage?.in_library ?? [], index),
    newest: openNewest,
    menu({ event, element: row }) {
      // Checked before `preventDefault`, so any other kind of event keeps its normal effect.
      if (!(event instanceof MouseEvent)) return;
      event.preventDefault();
      showTrackContextMenu(event, row.dataset['name'] ?? '');
    },
  });
  onPlayingChange(() => markPlaying(byId('artistBody')));
  // The page tells what the user owns, so it mustn't stay open for the next one.
  onUserChange(closeArtistPage);
  startWaysToArtists();
}
