/**
 * The page of an album, in the album panel. What a card has told of it shows at once, and the rest when the server has
 * answered; from album to album the page keeps the way back.
 */
import './albums.css';
import { streamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import type { KnownAlbum } from '../../facades/music';
import { isPlayingTrack, onPlayingChange } from '../../player/playback/what-plays';
import { shuffleArray } from '../../player/queue/shuffle-and-repeat';
import { reportAchievement } from '../../server/badge-reports';
import { createGrowingList, type GrowingList } from '../../ui/lists/growing-list';
import { waitingNote } from '../../ui/lists/waiting';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { chevronLeftIcon, closeIcon } from '../../ui/markup/icons';
import { html, render } from '../../ui/markup/markup';
import { redraw } from '../../ui/markup/redraw';
import { showPanel } from '../../ui/overlays/panels';
import { like } from '../instant/instant-likes';
import { playSongs } from '../instant/instant-play';
import { warm } from '../instant/prepare-streams';
import { smartShuffle } from '../instant/smart-shuffle';
import { onLikesChange } from '../library/likes';
import { isLikedSong, likeSongs, songKey } from '../library/song-likes';
import {
  actionsMarkup,
  coverMarkup,
  factsMarkup,
  footMarkup,
  listHead,
  trackRow,
  waitingRows,
} from './album-markup';
import { type AlbumRecord, type AlbumTrackRecord, askAlbum } from './album-record';

/**
 * Fills the album panel from state that the whole module shares: the album shown, a problem if
 * there is one, and the way back. Opening goes through `open` to `load`, which draws what
 * `knownAlbums` holds, asks the server, and draws again unless a later turn has begun. Clicks
 * arrive by the names in `data-click` and either change that state or hand the track names on to
 * be played or liked. `startAlbums` has to run first, because it creates the elements that `draw`
 * looks up.
 */
type AlbumId = AlbumRecord['id'];

/** What is known of the albums that the user has come across, so that each opens with it. */
const knownAlbums = new Map<string, AlbumRecord>();
/** The albums that the user came from, the last one at the end. */
let albumStack: AlbumId[] = [];
/**
 * May hold nothing but an id while the answer is on its way. Undefined `tracks` mean "not come
 * yet", an empty list means an album without songs.
 */
let shownAlbum: AlbumRecord | undefined;
/**
 * Set only when loading failed and there are no tracks to show; each `load` clears it.
 */
let problem: string | undefined;
let list: GrowingList | undefined;

const isOpen = () => byId('albumPanel').classList.contains('show');

/**
 * An empty artist counts as none, so `||` falls back to that of the album. The result depends on
 * `shownAlbum`, which must be set first.
 */
const nameOf = ({ title, artist }: AlbumTrackRecord) => streamName(artist || shownAlbum?.artist, title);
const trackNames = () => (shownAlbum?.tracks ?? []).map(nameOf);

/** The song that sounds, as the rows know it. */
function playingKey(): string | undefined {
  const current = state.currentTrackName ?? '';
  return isPlayingTrack(current) ? songKey(current) : undefined;
}

function row(index: number) {
  // The empty title stands in for an index that the shown album doesn't have.
  const track = shownAlbum?.tracks?.[index] ?? { title: '' };
  const name = nameOf(track);
  const look = { isLiked: isLikedSong(name), isPlaying: songKey(name) === playingKey() };
  return trackRow(track, index, shownAlbum?.artist ?? '', look);
}

function draw(): void {
  const album = shownAlbum;
  // Changes of likes and of playback call this at any time, also while the panel is closed.
  if (!album || !isOpen()) return;
  const names = trackNames();
  const isLoaded = album.tracks !== undefined;
  redraw(byId('albumCover'), coverMarkup(album));
  redraw(byId('albumFacts'), factsMarkup(album, isLoaded || problem !== undefined));
  // `every` is true for an empty list, so without the check of the length an album without songs
  // would count as wholly liked.
  redraw(byId('albumActions'), actionsMarkup(album, names.length > 0 && names.every(isLikedSong)));
  byId('albumBack').hidden = albumStack.length === 0;
  byId('albumListHead').hidden = names.length === 0;
  list?.show(names.length);
  const empty = () => html`<div class="empty"><p>${t('Dieses Album hat keine Titel.')}</p></div>`;
  // A problem goes first, then the loaded album, whose note appears only with no names; otherwise
  // the waiting rows stand here.
  const note = problem ? waitingNote(problem) : isLoaded ? names.length === 0 && empty() : waitingRows;
  redraw(byId('albumNote'), html`${note}`);
  redraw(byId('albumFoot'), isLoaded ? footMarkup(album) : html``);
}

/**
 * Each call begins a new turn and returns a check that holds only until the next call.
 */
const turn = createTurns();
/**
 * How many songs from the top of the album are handed to `warm` after loading.
 */
const WARMED = 8;

async function load(id: AlbumId): Promise<void> {
  const isCurrent = turn();
  problem = undefined;
  // With the bare id there are no `tracks`, so `draw` shows the waiting rows. Keys are strings, so
  // 5 and "5" are the same album.
  shownAlbum = knownAlbums.get(String(id)) ?? { id };
  draw();
  const album = await askAlbum(id);
  // Stored before the turn is checked: an answer that comes after the user has gone on isn't
  // drawn, but the album opens with it next time.
  if (album) knownAlbums.set(String(id), album);
  if (!isCurrent()) return;
  // What was there before needs no notice of a failure.
  if (album) shownAlbum = album;
  else if (!shownAlbum.tracks) problem = t('Album konnte nicht geladen werden.');
  draw();
  warm(trackNames().slice(0, WARMED));
}

/**
 * Only `goOn` and `goBack` keep the stack here; an opening from elsewhere begins a new way.
 */
async function open(id: AlbumId, keepStack = false): Promise<void> {
  const panel = byId('albumPanel');
  if (!keepStack) albumStack = [];
  // Has to come before `load`, whose first `draw` does nothing unless the panel has the class
  // `show`.
  showPanel(panel, true, closeAlbumPanel);
  // The same element serves album after album and would keep the scroll position of the last one.
  byId('albumBody').scrollTop = 0;
  await load(id);
}

/** What the caller knows of the album shows until the rest has come. */
export function openAlbumPanel(id: AlbumId, known?: KnownAlbum): void {
  // Before `open`, because `load` looks into `knownAlbums` at once.
  learn(id, known);
  void open(id);
}

export function closeAlbumPanel(): void {
  albumStack = [];
  // Begins a turn that nobody uses, so that a load under way finds itself outdated and neither
  // draws nor warms songs.
  turn();
  showPanel(byId('albumPanel'), false);
}

function learn(id: AlbumId, { title, artist, cover }: KnownAlbum = {}): void {
  const known = { id, ...(title && { title }), ...(artist && { artist }), ...(cover && { cover }) };
  // Never replaces an entry: a card knows title, artist and cover at most, and would wipe out
  // tracks that have already come.
  if (!knownAlbums.has(String(id))) knownAlbums.set(String(id), known);
}

function goOn(index: number): void {
  const other = shownAlbum?.more?.[index];
  if (!shownAlbum || !other) return;
  albumStack.push(shownAlbum.id);
  // The shown album's artist fills in where the other record names none; its own comes later in
  // the spread and wins.
  learn(other.id, { artist: shownAlbum.artist, ...other } as KnownAlbum);
  void open(other.id, true);
}

function goBack(): void {
  const id = albumStack.pop();
  // Compares with undefined, so that an id of 0 still leads back.
  if (id !== undefined) void open(id, true);
}

function play(tracks: readonly AlbumTrackRecord[] = [], index = 0): void {
  // Covers both an empty album and an index past its end.
  if (!tracks[index]) return;
  const { artist = '', cover = '' } = shownAlbum ?? {};
  void playSongs(
    tracks.map((track) => ({ artist: track.artist || artist, title: track.title, cover })),
    index,
  );
  reportAchievement('album');
}

function toggleAt(index: number): void {
  const name = trackNames()[index];
  if (name !== undefined) void like(name);
}

export function startAlbums(): void {
  const panel = byId('albumPanel');
  panel.classList.add('av-big');
  panel.setAttribute('aria-label', t('Album'));
  render(
    panel,
    html`<button type="button" class="icon-btn" id="albumBack" data-click="back" title="${t('Zurück')}" hidden>${chevronLeftIcon}</button>
      <button type="button" class="icon-btn" id="albumClose" data-click="close" title="${t('Schließen')}">${closeIcon}</button>
      <div id="albumBody">
        <header><div id="albumCover"></div><div id="albumFacts"></div></header>
        <div class="line" id="albumActions"></div>
        <div id="albumListHead">${listHead()}</div>
        <div id="albumTracks"></div><div id="albumNote"></div><footer id="albumFoot"></footer>
      </div>`,
  );
  // Only after `render`, which puts `albumTracks` into the page.
  list = createGrowingList(byId('albumTracks'), row);
  handleActions(panel, {
    back: goBack,
    close: closeAlbumPanel,
    play: ({ index }) => play(shownAlbum?.tracks, index),
    // Shuffles a copy, so the order of the shown album stays as it is.
    shuffle: () => play(shuffleArray([...(shownAlbum?.tracks ?? [])])),
    like: ({ index }) => toggleAt(index),
    'like-all': () => void likeSongs(trackNames()),
    smart: () => void smartShuffle({ names: trackNames() }),
    more: ({ index }) => goOn(index),
    // Calls `load` and not `open`, so the way back stays.
    retry: () => shownAlbum && void load(shownAlbum.id),
  });
  onLikesChange(draw);
  onPlayingChange(draw);
  onUserChange(closeAlbumPanel);
  // Callers by this global get `open` itself: they can't pass what they know of the album, but can
  // keep the way back with the second argument.
  window.KavoronAlbum = { open };
}
