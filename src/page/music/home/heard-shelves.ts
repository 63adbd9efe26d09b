/** The shelves of what the user listened to last and most. */
import type { TrackName } from '../../../shared/records';
import { isStreamName, splitArtistTitle } from '../../../shared/track-name';
import { API, state } from '../../core/page';
import { onUserChange } from '../../core/session';
import { t } from '../../core/text';
import { createTurns } from '../../core/turns';
import { recentPlays } from '../../player/now-playing/now-playing';
import { awaitMusic } from '../../player/playback/transport';
import { playList } from '../../player/queue/shuffle-and-repeat';
import { handleActions } from '../../ui/markup/actions';
import { byId } from '../../ui/markup/elements';
import { refreshLibrary } from '../library/refresh-library';
import { hideFirstSteps, showFirstSteps } from './first-steps';
import { showHomeGlow } from './home-glow';
import { tracksIn } from './shelf-lists';
import { hasTiles, playUnlessCurrent, showTiles, trackTile, whenUnpointed } from './shelves';

const NEWEST = 12;

/** The songs on the two shelves. */
const songs: Record<'homeRecent' | 'homeTopPlayed', readonly TrackName[]> = {
  homeRecent: [],
  homeTopPlayed: [],
};
type Shelf = keyof typeof songs;

function show(id: Shelf, names: readonly TrackName[]): void {
  songs[id] = names;
  showTiles(
    id,
    names.map((name, index) => {
      const { artist, title } = splitArtistTitle(name);
      return trackTile(name, index, { title, line: artist });
    }),
  );
}

/** The library's newest files; undefined when the server doesn't tell them. */
async function newestFiles(): Promise<TrackName[] | undefined> {
  let files = state.libraryRawFiles;
  if (files.length === 0) {
    const reply = await API.library().catch(() => undefined);
    if (!reply?.ok) return undefined;
    files = reply.files;
  }
  return files
    .toSorted((a, b) => (b.modified ?? 0) - (a.modified ?? 0))
    .slice(0, NEWEST)
    .map(({ name }) => name);
}

const [recentTurn, topTurn] = [createTurns(), createTurns()];

export async function loadHomeRecent(): Promise<void> {
  if (!document.getElementById('homeRecent')) return;
  const isCurrent = recentTurn();
  const answer = await tracksIn(API.playsRecent());
  const heard = answer?.length ? answer : recentPlays();
  const newest = heard.length > 0 ? undefined : await newestFiles();
  if (!isCurrent() || (!answer && hasTiles('homeRecent'))) return;
  const names = newest ?? heard;
  whenUnpointed('homeRecent', () => {
    byId('homeRecentTitle').textContent = t(newest ? 'Zuletzt hinzugefügt' : 'Zuletzt gehört');
    show('homeRecent', names);
  });
  showHomeGlow(names[0] ?? '');
  showFirstSteps(newest?.length === 0);
}

export async function loadHomeTopPlayed(): Promise<void> {
  if (!document.getElementById('homeTopPlayed')) return;
  const isCurrent = topTurn();
  const answer = await tracksIn(API.playsTop());
  if (answer && isCurrent()) whenUnpointed('homeTopPlayed', () => show('homeTopPlayed', answer));
}

/** Plays the library from this song on, or the shelf when the library's list doesn't hold the song. */
async function play(shelf: readonly TrackName[], index: number): Promise<void> {
  const name = shelf[index];
  if (name === undefined) return;
  const isWanted = awaitMusic();
  if (!isStreamName(name) && !state.libraryMetaLoaded) await refreshLibrary();
  if (!isWanted()) return;
  const { libraryTracks, libraryMetaMap } = state;
  const tracks = libraryTracks.includes(name)
    ? libraryTracks
    : shelf.filter((other) => isStreamName(other) || libraryMetaMap.has(other));
  const start = tracks.indexOf(name);
  if (start >= 0) await playList(tracks, start);
}

export function startHeard(): void {
  for (const id of ['homeRecent', 'homeTopPlayed'] as const) {
    handleActions(byId(id), { play: playUnlessCurrent(({ index }) => void play(songs[id], index)) });
    onUserChange(() => show(id, []));
  }
  onUserChange(hideFirstSteps);
}
