/** What the player asks while a track plays: lyrics, an address to share, and who listens along. */

import { createHash } from 'node:crypto';
import { assign } from '../../../../src/shared/assign';
import type { Account } from '../../accounts';
import { mayHear } from '../../people/friends';
import { presenceOf, reportPlayer } from '../../people/presence';
import { type Call, Refusal, routes } from '../../routing';
import { audioContent, coverContent, lyricsOf, songNamed } from '../../sound';
import { keep } from '../../world';
import { findTrack } from '../music/library-routes';
import { namedSong, ownLyricsReply } from './own-lyrics-routes';

/** Programs ask every two seconds for whom they follow. */
const STILL_HEARS_MS = 6000;

/** Whom the account listens along to, and when it last asked. */
const following = keep((_: Account): { user?: Account; at: number } => ({ at: 0 }));

/** Whom the account may hear along with, by id. */
function heardUser({ world, account }: Call, id: number | string): Account | undefined {
  // An unknown id, the caller's own account and a user whom the caller may not hear all give
  // undefined, so callers can't tell them apart.
  const user = world.account(id);
  return user && user !== account && mayHear(world, account, user) ? user : undefined;
}

/** The track that another user plays right now, and no other of that user's. */
function heardTrack(call: Call, userId: number | string, name: string): ReturnType<typeof findTrack> {
  const user = heardUser(call, userId);
  // The name must equal what the user's presence says at this moment, so an address for a track
  // stops working once that user moves on to the next.
  if (!user || presenceOf(user).track !== name) throw new Refusal('Dieser Titel läuft gerade nicht', 404);
  return findTrack(user, name);
}

export const playerRoutes = routes({
  'GET /api/lyrics': ({ account, query }) => {
    const names = namedSong(account, (name) => query.get(name) ?? '');
    const song = songNamed(names.artist, names.title);
    // The user's own lyrics win over those of the known song, even if they have no times yet.
    return ownLyricsReply(account, names) ?? (song ? { found: true, ...lyricsOf(song) } : { found: false });
  },

  // Discord opens the address from outside, where nobody reaches a practice server: it leads nowhere.
  'POST /api/share/create': ({ account, body }) => {
    const { name } = findTrack(account, body.text('track'));
    // The code is derived from the account and the track name and stored nowhere: sharing the same
    // track again gives the same address.
    const code = createHash('sha1').update(`${account.id}/${name}`).digest('base64url').slice(0, 10);
    return { url: `https://kavoron.example/s/${code}` };
  },

  'POST /api/listen/report': ({ account, body }) => {
    // For a private report, or one with an empty name, the `track` field is absent altogether, not
    // an empty text.
    const isPrivate = body.flag('private');
    reportPlayer(account, {
      isPlaying: body.flag('playing'),
      isPrivate,
      positionMs: body.number('position_ms'),
      ...(!isPrivate && body.text('track_name') && { track: body.text('track_name') }),
    });
    return {};
  },

  'GET /api/listen/who': ({ world, account }) => ({
    listeners: world.accounts.flatMap((other) => {
      // Being listed takes all of this: another account, playing now, with a track name, and one
      // that the caller may hear.
      const { isPlaying, track } = presenceOf(other);
      return other !== account && isPlaying && track && mayHear(world, account, other)
        ? [{ user_id: other.id, name: other.name, track_name: track }]
        : [];
    }),
  }),

  'GET /api/listen/my_listeners': ({ world, account }) => ({
    listeners: world.accounts
      .filter(
        (other) => following(other).user === account && Date.now() - following(other).at < STILL_HEARS_MS,
      )
      .map(({ name }) => name),
  }),

  'GET /api/listen/status/:user': (call) => {
    const { account, params } = call;
    const user = heardUser(call, params.user);
    // Without a user the empty object leaves `track` undefined, so the next line answers for both
    // cases.
    const { track, isPlaying, positionMs } = user ? presenceOf(user) : {};
    if (!user || !track) return { active: false };
    // Asking for the status is what makes the caller a listener: `my_listeners` counts those whose
    // last entry here is under six seconds old. An inactive answer writes nothing, so the former
    // entry just runs out.
    assign(following(account), { user, at: Date.now() });
    return { active: true, track_name: track, playing: isPlaying, position_ms: positionMs };
  },

  'GET /api/listen/stream/:user/:track': (call) =>
    audioContent(heardTrack(call, call.params.user, call.params.track).song),

  'GET /api/listen/art/:user/:track': (call) =>
    coverContent(heardTrack(call, call.params.user, call.params.track), Number(call.query.get('s'))),

  'POST /api/listen/save': (call) => {
    const { account, body } = call;
    const track = heardTrack(call, body.number('target_user_id'), body.text('filename'));
    const had = account.music.library.has(track.name);
    // A track of the same name stays as it is, with its own date and details.
    if (!had) {
      // The order of fields matters: the other user's track replaces the default size and
      // duration, while `modified` comes last and so is the time of saving, in seconds. The new
      // object keeps the two libraries' entries apart.
      account.music.library.set(track.name, {
        size_mb: null,
        duration_s: 0,
        ...track,
        modified: Math.floor(Date.now() / 1000),
      });
    }
    return { already_had_it: had };
  },
});
