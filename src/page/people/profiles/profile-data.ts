/** What the server knows of users' profiles. */
import { state } from '../../core/page';
import { type Reply, route, serverModule } from '../../core/request';
import { perUser } from '../../core/session';
import type { Flair, ProfileResponse } from '../../facades/people';
import { listOf } from '../../server/replies';

/**
 * A failed reply has this type too, so `ok` has to be asked before the fields are relied on.
 */
export type Profile = Reply<ProfileResponse>;

export const askProfiles = serverModule('kavoron_profil');
const read = serverModule('kavoron_profil', { missing: 'Profil nicht verfügbar – Server-Update nötig?' });

/**
 * How long in milliseconds a stored profile serves without asking again: one minute.
 */
const LASTS = 60_000;
/**
 * Answers by user id, with the time they came. Each signed-in user has a map of their own, as what
 * the server tells may depend on who asks.
 */
const known = perUser(() => new Map<number, { at: number; profile: Profile }>());

export async function readProfile(userId: number, fresh = false): Promise<Profile> {
  // Taken before the wait, so that a late answer goes into the map of the user who asked.
  const mine = known();
  const last = mine.get(userId);
  // `fresh` passes over the stored answer, but the new one is still stored below for later
  // callers.
  if (last && !fresh && Date.now() - last.at < LASTS) return last.profile;
  const reply = await read<ProfileResponse>(route`/api/profile/${userId}`);
  // Failures aren't stored, so the next call asks again.
  if (!reply.ok) return reply;
  // The lists go through listOf before they are stored, so that callers can go through them
  // without testing each entry.
  const profile = {
    ...reply,
    badges: listOf(reply.badges, { id: 'string', name: 'string', desc: 'string' }),
    showcase: listOf(reply.showcase, 'string'),
    playlists: listOf(reply.playlists, { name: 'string' }),
  };
  mine.set(userId, { at: Date.now(), profile });
  return profile;
}

/** The signed-in user's; nothing while there is none. */
export async function readOwnProfile(fresh?: boolean): Promise<Profile | undefined> {
  const { currentAuthUser: user } = state;
  return user ? readProfile(user.id, fresh) : undefined;
}

/**
 * Brings a profile into the form that friends' entries have, so that flairMarkup can draw both.
 * Without a rank there is no flair, even if badges were chosen.
 */
export function flairOf({ rank, showcase = [], quest }: Profile): Flair | null {
  return rank
    ? { rank: rank.level, rank_name: rank.name, badges: showcase, frame: quest?.frame ?? null }
    : null;
}
