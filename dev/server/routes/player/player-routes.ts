/** What the player asks while a track plays: lyrics, an address to share, and who listens along. */

import { createHash } from 'node:crypto';
import type { Account } from '../../accounts';
import { presenceOf, reportPlayer } from '../../people/presence';
import { Refusal, routes } from '../../routing';
import { audioContent, coverContent, lyricsOf, songNamed } from '../../sound';
import { keep, type World } from '../../world';
import { findTrack } from '../music/library-routes';
import { namedSong, ownLyricsReply } from './own-lyrics-routes';

/** Whom the account listens along to, and when it last asked. */
const following = keep((_: Account): { user?: Account; at: number } => ({ at: 0 }));

/** The track that another user plays right now, and no other of that user's. */
function heardTrack(world: World, userId: number | string, name: string): ReturnType<typeof findTrack> {
  const user = world.account(userId);
  if (!user || presenceOf(user).track !== name) throw new Refusal('Dieser Titel läuft gerade nicht', 404);
  return findTrack(user, name);
}

export const playerRoutes = routes({
  'GET /api/lyrics': ({ account, query }) => {
    const names = namedSong(account, (name) => query.get(name) ?? '');
    const song = songNamed(names.artist, names.title);
    return ownLyricsReply(account, names) ?? (song ? { found: true, ...lyricsOf(song) } : { found: false });
  },

  // Discord opens the address from outside, where nobody reaches a practice server: it leads nowhere.
  'POST /api/share/create': ({ account, body }) => {
    const { name } = findTrack(account, body.text('track'));
    const code = createHash('sha1').update(`${account.id}/${name}`).digest('base64url').slice(0, 10);
    return { url: `https://kavoron.example/s/${code}` };
  },

  'POST /api/listen/report': ({ account, body }) => {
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
      const { isPlaying, track } = presenceOf(other);
      return other !== account && isPlaying && track
        ? [{ user_id: other.id, name: other.name, track_name: track }]
        : [];
    }),
  }),

  'GET /api/listen/my_listeners': ({ world, account }) => ({
    listeners: world.accounts
      .filter((other) => following(other).user === account && Date.now() - following(other).at < 10_000)
      .map(({ name }) => name),
  }),

  'GET /api/listen/status/:user': ({ world, account, params }) => {
    const user = world.account(params.user);
    const { track, isPlaying, positionMs } = user ? presenceOf(user) : {};
    if (!user || !track) return { active: false };
    Object.assign(following(account), { user, at: Date.now() });
    return { active: true, track_name: track, playing: isPlaying, position_ms: positionMs };
  },

  'GET /api/listen/stream/:user/:track': ({ world, params }) =>
    audioContent(heardTrack(world, params.user, params.track).song),

  'GET /api/listen/art/:user/:track': ({ world, params, query }) =>
    coverContent(heardTrack(world, params.user, params.track), Number(query.get('s'))),

  'POST /api/listen/save': ({ world, account, body }) => {
    const track = heardTrack(world, body.number('target_user_id'), body.text('filename'));
    const had = account.music.library.has(track.name);
    if (!had) {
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
