/** What the player asks while a track plays: lyrics, an address to share, and who listens along. */

import { createHash } from 'node:crypto';
import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { audioContent, coverContent, lyricsOf, songNamed } from '../../sound';
import { keep, type World } from '../../world';
import { findTrack } from '../music/library-routes';
import { namedSong, ownLyricsReply } from './own-lyrics-routes';

/** A report counts as long as the player is sure to send the next one. */
const REPORT_LASTS_MS = 60_000;

interface Report {
  track: string;
  playing: boolean;
  positionMs: number;
  at: number;
}

/** What an account plays for others to hear; nothing while it keeps that private. */
const reports = keep((_: Account): { open?: Report } => ({}));

/** Whom the account listens along to, and when it last asked. */
const following = keep((_: Account): { user?: Account; at: number } => ({ at: 0 }));

function openReport(account: Account | undefined): Report | undefined {
  const report = account && reports(account).open;
  return report && Date.now() - report.at < REPORT_LASTS_MS ? report : undefined;
}

/** The track that another user plays right now, and no other of that user's. */
function heardTrack(world: World, userId: number | string, name: string): ReturnType<typeof findTrack> {
  const user = world.account(userId);
  if (!user || openReport(user)?.track !== name) throw new Refusal('Dieser Titel läuft gerade nicht', 404);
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
    const track = body.text('track_name');
    if (track === '' || body.flag('private')) delete reports(account).open;
    else {
      const positionMs = body.number('position_ms');
      reports(account).open = { track, playing: body.flag('playing'), positionMs, at: Date.now() };
    }
    return {};
  },

  'GET /api/listen/who': ({ world, account }) => ({
    listeners: world.accounts.flatMap((other) => {
      const report = other === account ? undefined : openReport(other);
      return report?.playing ? [{ user_id: other.id, name: other.name, track_name: report.track }] : [];
    }),
  }),

  'GET /api/listen/my_listeners': ({ world, account }) => ({
    listeners: world.accounts
      .filter((other) => following(other).user === account && Date.now() - following(other).at < 10_000)
      .map(({ name }) => name),
  }),

  'GET /api/listen/status/:user': ({ world, account, params }) => {
    const user = world.account(params.user);
    const report = openReport(user);
    if (!user || !report) return { active: false };
    Object.assign(following(account), { user, at: Date.now() });
    const run = report.playing ? Date.now() - report.at : 0;
    return {
      active: true,
      track_name: report.track,
      playing: report.playing,
      position_ms: report.positionMs + run,
    };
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
