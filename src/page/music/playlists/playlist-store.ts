/** The account's playlists, as the server last told them: whoever shows them finds them here at once. */
import { API } from '../../core/page';
import { onUserChange } from '../../core/session';
import { createReading } from '../../core/turns';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { FAVORITES_PLAYLIST_NAME, playlistTitle } from '../library/likes';
import { heldTracks, onTracksChange } from '../library/track-lists';

let playlists: readonly PlaylistRecord[] | undefined;
const listeners = new Set<() => void>();

/** Undefined until the server has told them. */
export const heldPlaylists = () => playlists;

/** What is known of a playlist; nobody creates the one of the likes, so it may be missing. */
export function recordOf(name: string): PlaylistRecord | undefined {
  const record = playlists?.find((playlist) => playlist.name === name);
  const isNewLikes = playlists && name === FAVORITES_PLAYLIST_NAME;
  return record ?? (isNewLikes ? { name, count: 0, is_public: false } : undefined);
}

/** The title of an own playlist; where another one has the name that the likes would get, they keep theirs. */
export function shownName(name: string): string {
  const shown = playlistTitle(name);
  return playlists?.some((playlist) => playlist.name === shown) ? name : shown;
}

/** Calls back whenever the list of playlists has come anew, or something in it has changed. */
export function onPlaylistsChange(listener: () => void): void {
  listeners.add(listener);
}

function hold(found: readonly PlaylistRecord[] | undefined): void {
  playlists = found;
  for (const listener of listeners) listener();
}

/** Notes what the server has confirmed, so that it shows before the list comes anew. */
export function changeHeld(change: (held: readonly PlaylistRecord[]) => readonly PlaylistRecord[]): void {
  if (playlists) hold(change(playlists));
}

/** The same for one playlist; without any news, whoever shows it goes back to what was. */
export function holdRecord(name: string, confirmed: Partial<PlaylistRecord> = {}): void {
  changeHeld((held) =>
    held.map((playlist) => (playlist.name === name ? { ...playlist, ...confirmed } : playlist)),
  );
}

onTracksChange((name) => {
  const count = heldTracks(name)?.length;
  const record = recordOf(name);
  if (!record || count === undefined || record.count === count) return;
  // The first like has made its playlist.
  changeHeld((held) => (held.includes(record) ? held : [...held, record]));
  holdRecord(name, { count });
});

onUserChange(() => hold(undefined));

/** Asks the server; on a failure everything stays as it was. */
export const readPlaylists = createReading(
  () => API.getPlaylists(),
  (reply) => hold(reply.playlists),
);
