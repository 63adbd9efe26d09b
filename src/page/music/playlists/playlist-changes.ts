/** Changes of whole playlists; those of their tracks go by `changeTracks`. */
import type { ReplyRecord } from '../../core/request';
import { sameUser } from '../../core/turns';
import type { PlaylistRecord } from '../../server/playlist-operations';
import { tracksSent } from '../library/track-lists';
import { readPlaylists } from './playlist-store';

/** Whether a change has been made, by the playlists that there are. */
export type IsDone = (playlists: readonly PlaylistRecord[]) => boolean;

/**
 * Does something with these playlists when the changes of their tracks are through. Without an answer the server may have
 * done it all the same: the playlists as they are then tell.
 */
export async function changePlaylists(
  names: readonly string[],
  send: () => Promise<ReplyRecord>,
  isDone: IsDone,
): Promise<ReplyRecord> {
  const isTheirs = sameUser();
  const unanswered: ReplyRecord = { ok: false, unanswered: true };
  if (!(await tracksSent(names)) || !isTheirs()) return unanswered;
  const reply = await send();
  if (reply.ok || !reply.unanswered) return reply;
  const { ok, playlists } = await readPlaylists();
  return ok && isDone(playlists) ? { ok } : reply;
}

export const has = (playlists: readonly PlaylistRecord[], name: string) =>
  playlists.some((playlist) => playlist.name === name);
