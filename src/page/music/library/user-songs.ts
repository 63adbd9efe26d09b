/** The user's songs, wherever they lie: who only streams has no files. */
import type { TrackName } from '../../../shared/records';
import { isStreamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { songKey } from './song-likes';

/** By their `songKey`. */
type Songs = ReadonlyMap<string, TrackName>;

let made: { files: unknown; likes: unknown; songs: Songs } | undefined;

/** Leaves out what names a song once more. */
export function eachOnce(names: Iterable<TrackName>): Songs {
  const songs = new Map<string, TrackName>();
  for (const name of names) {
    const key = songKey(name);
    // A file needs no platform that still has the song.
    if (!isStreamName(name) || !songs.has(key)) songs.set(key, name);
  }
  return songs;
}

/** Where a search looks for its words: a stream's ending holds letters by chance, and the same ones in each. */
export const searchedText = (name: TrackName): string =>
  isStreamName(name) ? songKey(name) : name.toLowerCase();

/** The likes, the newest first, then the other files. `files` are those of the page's library unless given. */
export function userSongs(files = state.libraryRawFiles): Songs {
  const likes = state.favoritesCache;
  if (made?.files === files && made.likes === likes) return made.songs;
  const songs = eachOnce([...likes.toReversed(), ...files.map(({ name }) => name)]);
  made = { files, likes, songs };
  return songs;
}
