/**
 * The page of an artist, which covers the window: the newest release, the best-known songs, albums, similar artists, and
 * what the user owns of them. From artist to artist it keeps the way back.
 */
import './artists.css';
import { splitArtistTitle } from '../../../shared/track-name';
import { page, provide, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t, tf } from '../../core/text';
import { createTurns } from '../../core/turns';
import { isPlayingTrack, onPlayingChange } from '../../player/playback/what-plays';
import { playList } from '../../player/queue/queue';
import { throttledLoadCovers } from '../../ui/lists/covers';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { create, html, render, setBackground } from '../../ui/markup/markup';
import { openLayer } from '../../ui/overlays/layers';
import { leaf, showTiles, startShelves } from '../home/shelves';
import { shuffleTracks } from '../playlists/play-playlist';
import {
  albumTile,
  artistTile,
  factsOf,
  newestCard,
  ownRow,
  pageMarkup,
  topRow,
  waitingRows,
} from './artist-markup';
import {
  type ArtistKey,
  type ArtistReply,
  askArtist,
  knownArtist,
  type OtherArtistRecord,
} from './artist-record';
import { createRowGrid, type RowGrid } from './row-grid';
import { startWaysToArtists } from './ways-to-artists';

declare module '../../core/page' {
  interface PageOperations {
    closeArtistPage(): void;
  }
}

interface Visit extends ArtistKey {
  /** How far the page was scrolled when the user went on. */
  scrolled: number;
}

/** Whose page is open, and whose the user came from, the last one at the end. */
let shown: ArtistKey | undefined;
let former: Visit[] = [];
let artistPage: ArtistReply | undefined;
let leaveLayer = () => {};
let topGrid: RowGrid | undefined;
let ownGrid: RowGrid | undefined;

const EMPTY: ArtistReply = {
  artist: { name: '' },
  albums: [],
  top: [],
  listeners_also: [],
  related: [],
  in_library: [],
};

function drawHead({ name, picture }: ArtistKey, line: string): void {
  for (const place of [byId('artistName'), ...byId('artistBar').children]) place.textContent = name;
  byId('artistLine').textContent = line;
  setBackground(byId('artistPicture'), picture);
}

function markPlaying(): void {
  for (const row of byId('artistBody').querySelectorAll<HTMLElement>('.row[data-name]')) {
    row.classList.toggle('playing', isPlayingTrack(row.dataset['name'] ?? ''));
  }
}

/** Draws all that lies below the head. */
function drawSections({
  artist,
  albums,
  top,
  listeners_also: listeners,
  related,
  in_library: own,
}: ArtistReply) {
  const [newest] = albums;
  byId('artistActions').hidden = own.length === 0;
  byId('artistNewest').hidden = !newest;
  render(byId('artistNewest'), html`${newest && newestCard(newest)}`);
  topGrid?.show(top.map(topRow));
  showTiles('artistAlbums', albums.map((album, index) => albumTile(album, index, artist.name)).slice(1));
  byId('artistListenersTitle').textContent = tf('Hörer von {0} hören auch', artist.name);
  showTiles('artistListeners', listeners.map(artistTile('listener')));
  showTiles('artistRelated', related.map(artistTile('related')));
  ownGrid?.show(own.map(ownRow));
}

function draw(reply: ArtistReply): void {
  artistPage = reply;
  drawHead({ ...shown, ...reply.artist }, factsOf(reply));
  render(byId('artistNote'), html``);
  drawSections(reply);
}

const turn = createTurns();

async function load(artist: ArtistKey, scrolled = 0): Promise<void> {
  const isCurrent = turn();
  const back = byId('artistBack');
  back.title = former.length > 0 ? t('Zurück') : t('Zurück (Esc)');
  shown = artist;
  const known = knownArtist(artist);
  if (known) draw(known);
  else {
    artistPage = undefined;
    drawHead(artist, t('Lädt …'));
    drawSections(EMPTY);
    render(byId('artistNote'), waitingRows);
  }
  byId('artistBody').scrollTop = scrolled;
  if (known) return;
  const reply = await askArtist(artist);
  if (!isCurrent()) return;
  if (typeof reply !== 'string') return draw(reply);
  // What the user owns of them is there all the same.
  const own = { ...EMPTY, artist: { name: artist.name }, in_library: ownTracksOf(artist) };
  artistPage = own;
  drawHead(artist, factsOf(own));
  drawSections(own);
  render(byId('artistNote'), waitingNote(reply));
}

const ownTracksOf = ({ name }: ArtistKey) =>
  state.libraryRawFiles
    .map((file) => file.name)
    .filter((track) => splitArtistTitle(track).artist.toLowerCase() === name.toLowerCase());

const isOpen = () => byId('fyArtistPage').classList.contains('show');

provide(page, {
  openArtistPage(name, id, picture) {
    if (!name && !id) return;
    const element = byId('fyArtistPage');
    if (isOpen() && shown) {
      // A song's menu may lead to the page on which it stands.
      const isOther = !name || name.toLowerCase() !== byId('artistName').textContent?.toLowerCase();
      if (isOther) former.push({ ...shown, scrolled: byId('artistBody').scrollTop });
    } else {
      former = [];
      element.classList.add('show');
      leaveLayer = openLayer(() => page.closeArtistPage(), { level: 'page', element });
    }
    void load({ name, id, picture });
  },
  closeArtistPage() {
    if (!isOpen()) return;
    turn();
    former = [];
    byId('fyArtistPage').classList.remove('show');
    leaveLayer();
    window.KavoronPreview?.stop();
  },
});

function goBack(): void {
  const last = former.pop();
  if (last) void load(last, last.scrolled);
  else page.closeArtistPage();
}

function openAlbum(index: number): void {
  const album = artistPage?.albums[index];
  if (album) page.openAlbumPanel?.(album.id, album);
}

function openOther(artists: readonly OtherArtistRecord[] | undefined, index: number): void {
  const other = artists?.[index];
  if (other) page.openArtistPage?.(other.name, other.id, other.picture);
}

function playTop(index: number): void {
  const tracks = artistPage?.top ?? [];
  void window.KavoronSofort?.playList(
    tracks.map(({ artist, title, cover = '', library_name: name }) =>
      name ? { name } : { artist, title, cover },
    ),
    index,
  );
}

/** Songs that aren't the user's own get the button that every found song has. */
function addPlayButtons(grid: HTMLElement): void {
  for (const place of grid.querySelectorAll<HTMLElement>('[data-song]:not([data-song=""], :has(.pv-btn))')) {
    const track = artistPage?.top[Number(place.dataset['song'])];
    const button = track && window.KavoronPreview?.button(track);
    if (button) place.append(button);
  }
}

export function startArtists(): void {
  const element = create(pageMarkup());
  byId('fsPlayer').after(element);
  const [top, own] = [byId('artistTop'), byId('artistOwn')];
  topGrid = createRowGrid(top, (grid) => {
    addPlayButtons(grid);
    markPlaying();
  });
  ownGrid = createRowGrid(own, (grid) => {
    throttledLoadCovers(grid);
    markPlaying();
  });
  startShelves(element);
  handleActions(element, {
    back: goBack,
    retry: () => shown && void load(shown),
    leaf: ({ element: arrow, index }) => leaf(arrow, index),
    all: ({ argument }) => (argument === 'artistTop' ? topGrid : ownGrid)?.toggle(),
    play: () => void playList(artistPage?.in_library ?? [], 0),
    shuffle: () => void shuffleTracks(artistPage?.in_library ?? []),
    own: ({ index }) => void playList(artistPage?.in_library ?? [], index),
    top: ({ index }) => playTop(index),
    alone: ({ index }) => void playList([artistPage?.top[index]?.library_name ?? []].flat(), 0),
    album: ({ index }) => openAlbum(index),
    listener: ({ index }) => openOther(artistPage?.listeners_also, index),
    related: ({ index }) => openOther(artistPage?.related, index),
    menu({ event, element: row }) {
      if (!(event instanceof MouseEvent)) return;
      event.preventDefault();
      page.showTrackContextMenu(event, row.dataset['name'] ?? '');
    },
  });
  onPlayingChange(markPlaying);
  onUserChange(() => page.closeArtistPage());
  startWaysToArtists();
}
