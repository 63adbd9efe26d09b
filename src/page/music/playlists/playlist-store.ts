/** The account's playlists and their tracks, as the server last told them: whoever shows them finds them here at once. */
import type { TrackName } from '../../../shared/records';
import { API } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { onUserChange } from '../../core/session';
import { createTurns, sameUser } from '../../core/turns';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { FAVORITES_PLAYLIST_NAME } from '../library/likes';

let playlists: readonly PlaylistRecord[] | undefined;
const tracksOf = new Map<string, readonly TrackName[]>();
const listeners = new Set<() => void>();

/** Undefined until the server has told them. */
export const heldPlaylists = () => playlists;
export const heldTracks = (name: string) => tracksOf.get(name);

/** What is known of a playlist; nobody creates the one of the likes, so it may be missing. */
export function recordOf(name: string): PlaylistRecord | undefined {
  const record = playlists?.find((playlist) => playlist.name === name);
  const isNewLikes = playlists && name === FAVORITES_PLAYLIST_NAME;
  return record ?? (isNewLikes ? { name, count: 0, is_public: false } : undefined);
}

/** Calls back whenever the list of playlists has come anew. */
export function onPlaylistsChange(listener: () => void): void {
  listeners.add(listener);
}

function hold(found: readonly PlaylistRecord[] | undefined): void {
  playlists = found;
  for (const listener of listeners) listener();
}

/** Notes what the server has confirmed of a playlist; without it, whoever shows the playlist goes back to what was. */
export function holdRecord(name: string, confirmed: Partial<PlaylistRecord> = {}): void {
  hold(playlists?.map((playlist) => (playlist.name === name ? { ...playlist, ...confirmed } : playlist)));
}

export function holdTracks(name: string, tracks: readonly TrackName[]): void {
  tracksOf.set(name, tracks);
}

onUserChange(() => {
  tracksOf.clear();
  hold(undefined);
});

const turn = createTurns();

/** What was asked for a user who has gone counts as no answer, so that nothing of it gets into another account. */
async function askForUser<Answer extends ReplyRecord>(request: Promise<Answer>): Promise<Answer> {
  const isTheirs = sameUser();
  const reply = await request;
  return isTheirs() ? reply : { ...reply, ok: false };
}

/** Asks the server; on a failure everything stays as it was. */
export async function readPlaylists(): ReturnType<typeof API.getPlaylists> {
  const isCurrent = turn();
  const reply = await askForUser(API.getPlaylists());
  if (reply.ok && isCurrent()) hold(reply.playlists);
  return reply;
}

/** As `readPlaylists`, for the tracks of one of them. */
export async function readTracks(name: string): ReturnType<typeof API.getPlaylistTracks> {
  const reply = await askForUser(API.getPlaylistTracks(name));
  if (reply.ok) holdTracks(name, reply.tracks);
  return reply;
}
