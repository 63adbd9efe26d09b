/** Who is live, DJs' profiles, following them, and their recordings. */

import type { Account } from '../../accounts';
import { broadcastOf } from '../../live/broadcasts';
import { type Dj, djOf, djsFor, followedBy, followersOf } from '../../live/djs';
import { firstSongOf, KEPT_DAYS, listedRecording, MOST_KEPT, recordings } from '../../live/recordings';
import { songs } from '../../music/catalogue';
import { openRoutes, Refusal, routes } from '../../routing';
import { coverContent } from '../../sound';
import type { World } from '../../world';

/**
 * Gives callers a DJ they needn't check, since an unknown id ends the request with a 404 here.
 */
function findDj(world: World, id: string): Dj {
  const dj = djOf(world, Number(id));
  if (!dj) throw new Refusal('Diesen DJ gibt es nicht', 404);
  return dj;
}

/**
 * A DJ who isn't live has no broadcast to take apart, hence the empty object. Spreading undefined
 * adds nothing, so the entry then has no title, viewers, screen, cam or now at all, and a
 * broadcast without a song lacks only now.
 */
function entryOf(world: World, dj: Dj): object {
  const broadcast = broadcastOf(world, dj);
  const { song, title, viewers, screen, cam } = broadcast ?? {};
  return {
    id: dj.id,
    name: dj.name,
    avatar: dj.avatar,
    live: Boolean(broadcast),
    followers: followersOf(world, dj),
    ...(broadcast && { title, viewers, screen, cam }),
    ...(song && { now: { file: song.trackName, artist: song.artist, title: song.title } }),
  };
}

/** The directory's DJs, accounts that are live through OBS, and whom the account follows. */
function knownDjs(world: World, account: Account | undefined): Dj[] {
  // The empty array makes flatMap drop accounts that have no DJ.
  const people = world.accounts.flatMap(({ id }) => djOf(world, id) ?? []);
  const live = people.filter((dj) => dj.rhythm[0] === 0 && broadcastOf(world, dj));
  // The map is keyed by id, so a DJ found in both lists is shown once. They keep the place from
  // the first list, while the object is the one from the second.
  return [...new Map([...djsFor(world, account), ...live].map((dj) => [dj.id, dj])).values()];
}

export const directoryRoutes = [
  ...openRoutes({
    'GET /api/onair/live': ({ world, account }) => {
      const djs = knownDjs(world, account);
      // Built from the followed ids and not from djs, so it doesn't depend on what knownDjs finds.
      // Without an account it is empty, and ids without a DJ are dropped.
      const followed = account ? [...followedBy(account)].flatMap((id) => djOf(world, id) ?? []) : [];
      const entries = (list: readonly Dj[]) => list.map((dj) => entryOf(world, dj));
      // The lists overlap: a followed DJ who is live may stand in all three. Only djs leaves out
      // the account itself; without a sign-in the id compared is undefined, which leaves nobody
      // out.
      return {
        live: entries(djs.filter((dj) => broadcastOf(world, dj))),
        following: entries(followed),
        djs: entries(djs.filter(({ id }) => id !== account?.id)),
        me: account?.id ?? null,
      };
    },

    'GET /api/onair/dj/:id': ({ world, account, params }) => {
      const dj = findDj(world, params.id);
      const { id, name, avatar, bio, website, sessions } = dj;
      const following = account ? followedBy(account).has(id) : false;
      const live = Boolean(broadcastOf(world, dj));
      const followers = followersOf(world, dj);
      return { dj: { id, name, avatar, bio, website, sessions, live, followers, following } };
    },

    // Pictures are asked for without a sign-in.
    'GET /api/onair/picture/:id': ({ world, params }) =>
      coverContent({ name: findDj(world, params.id).name }, 200),

    'GET /api/onair/art/:id': ({ query }) => {
      // The picture is chosen by the file name in f, not by the id in the path. If no song has
      // that name, the name alone goes to coverContent and there is no refusal.
      const name = query.get('f') ?? '';
      const song = songs.find(({ trackName }) => trackName === name);
      return coverContent({ name, ...(song && { song: song.id }) }, 600);
    },

    'GET /api/onair/thumb/:id': ({ world, params }) => {
      const recording = recordings(world).find(({ id }) => id === Number(params.id));
      const song = recording && firstSongOf(recording);
      // One refusal covers both cases, an unknown recording and one without a first song.
      if (!song) throw new Refusal('Diese Aufzeichnung gibt es nicht', 404);
      return coverContent({ name: song.trackName, song: song.id }, 600);
    },
  }),

  ...routes({
    'POST /api/onair/follow/:id': ({ world, account, params, body }) => {
      const dj = findDj(world, params.id);
      // Compared after the lookup, with the DJ's own numeric id instead of the text from the path.
      if (dj.id === account.id) throw new Refusal('Dir selbst kannst du nicht folgen');
      // The request states what is wanted and doesn't toggle, so sending it twice leaves the same
      // result as sending it once.
      if (body.flag('on')) followedBy(account).add(dj.id);
      else followedBy(account).delete(dj.id);
      // The followers are counted after the change, so the answer already includes it.
      return { following: body.flag('on'), followers: followersOf(world, dj) };
    },

    'GET /api/onair/vods': ({ world, account }) => {
      // Only recordings of DJs from djsFor are listed. An account that knownDjs adds because it is
      // live isn't added here.
      const known = new Set(djsFor(world, account).map(({ id }) => id));
      return {
        vods: recordings(world)
          .filter(({ dj }) => known.has(dj.id))
          .map(listedRecording),
      };
    },

    'GET /api/onair/vods/:dj': ({ world, params }) => {
      // An unknown DJ gives an empty list and no 404. Text that is no number becomes NaN, which
      // equals no id.
      const found = recordings(world).filter(({ dj }) => dj.id === Number(params.dj));
      const kept = found.filter(({ keep }) => keep).length;
      return { vods: found.map(listedRecording), days: KEPT_DAYS, kept, keep_max: MOST_KEPT };
    },
  }),
];
