/** Changes of playlists, which reach the server one after the other. */

import type { TrackName } from '../../../shared/records';
import { API } from '../../core/page';
import type { ReplyRecord } from '../../core/request';
import { sameUser } from '../../core/turns';
import { changeInTurn, FAVORITES_PLAYLIST_NAME, refreshFavoritesCache } from '../library/likes';
import { heldTracks, holdTracks, readTracks } from './playlist-store';

let last: Promise<unknown> = Promise.resolve();

/** Completes when the server has answered every change so far. */
export const changesSent = () => last;

/** Does a change of these playlists when the changes before it are done. Hearts wait for a change of the likes. */
export async function changePlaylists(
  names: readonly string[],
  send: () => Promise<ReplyRecord>,
): Promise<ReplyRecord> {
  const isLikes = names.includes(FAVORITES_PLAYLIST_NAME);
  const isTheirs = sameUser();
  const answer = last.then(() => {
    if (!isTheirs()) return { ok: false };
    return isLikes ? changeInTurn(send) : send();
  });
  last = answer.catch(() => {});
  const reply = await answer;
  if (isLikes) void refreshFavoritesCache();
  return reply;
}

/** The wanted order, without what has left the playlist meanwhile, and with what has come at the end. */
function mergeOrder(wanted: readonly TrackName[], there: readonly TrackName[]): TrackName[] {
  const [known, present] = [new Set(wanted), new Set(there)];
  return [...wanted.filter((track) => present.has(track)), ...there.filter((track) => !known.has(track))];
}

/** The newest order of each playlist that still has to be sent. */
const orders = new Map<string, readonly TrackName[]>();

/** Stores a new order. Only whole lists can be sent, so it looks first what another device has changed. */
export function saveOrder(name: string, tracks: readonly TrackName[]): Promise<ReplyRecord> {
  orders.set(name, tracks);
  return changePlaylists([name], async () => {
    const wanted = orders.get(name);
    orders.delete(name);
    // An earlier call has sent this one's order too.
    if (!wanted) return { ok: true };
    const found = await readTracks(name);
    if (!found.ok) return found;
    const merged = mergeOrder(wanted, found.tracks);
    const reply = await API.setPlaylistTracks(name, merged);
    if (reply.ok) holdTracks(name, merged);
    return reply;
  });
}

export function removeTrack(name: string, track: TrackName): Promise<ReplyRecord> {
  return changePlaylists([name], async () => {
    const reply = await API.removeFromPlaylist(name, track);
    if (reply.ok) holdTracks(name, heldTracks(name)?.filter((held) => held !== track) ?? []);
    return reply;
  });
}
