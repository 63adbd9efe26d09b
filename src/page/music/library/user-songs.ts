/** The user's songs, wherever they lie: who only streams has no files. */
import type { TrackName } from '../../../shared/records';
import { isStreamName } from '../../../shared/track-name';
import { state } from '../../core/page';
import { songKey } from './song-likes';

let made:
  | { files: unknown; likes: unknown; songs: ReadonlyMap<ReturnType<typeof songKey>, TrackName> }
  | undefined;

/**
 * Each song once, by its `songKey`: the likes, the newest first, then the other files. `files` are those of the page's
 * library unless given.
 */
export function userSongs(files = state.libraryRawFiles): ReadonlyMap<string, TrackName> {
  const likes = state.favoritesCache;
  if (made?.files === files && made.likes === likes) return made.songs;
  const songs = new Map<string, TrackName>();
  for (const name of [...likes.toReversed(), ...files.map((file) => file.name)]) {
    const key = songKey(name);
    // A file needs no platform that still has the song.
    if (!songs.has(key) || !isStreamName(name)) songs.set(key, name);
  }
  made = { files, likes, songs };
  return songs;
}
