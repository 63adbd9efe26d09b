/** What the account listened to, and what follows from it. */

import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account, Play } from '../../accounts';
import { routes } from '../../routing';

/** A play counts when this share of the track ran. */
const NEARLY_WHOLE = 0.9;
const SHELF_LENGTH = 20;

/** How often each key occurs, the most frequent first. */
function ranking(plays: readonly Play[], keyOf: (play: Play) => string): [key: string, plays: number][] {
  const counts = new Map<string, number>();
  for (const play of plays) counts.set(keyOf(play), (counts.get(keyOf(play)) ?? 0) + 1);
  return [...counts].toSorted(([, a], [, b]) => b - a);
}

const topTracks = ({ music }: Account): [string, number][] => ranking(music.plays, ({ track }) => track);

export const playRoutes = routes({
  'POST /api/plays/report': ({ account, body }) => {
    const [track, position, duration] = [
      body.text('track_name'),
      body.number('position_ms'),
      body.number('duration_ms'),
    ];
    const counted = track !== '' && duration > 0 && position >= duration * NEARLY_WHOLE;
    if (counted) account.music.plays.push({ track, durationMs: duration, at: Date.now() });
    return { counted };
  },

  'GET /api/plays/recent': ({ account }) => {
    const newestFirst = account.music.plays.map(({ track }) => track).toReversed();
    return { tracks: [...new Set(newestFirst)].slice(0, SHELF_LENGTH) };
  },

  'GET /api/plays/top': ({ account }) => ({
    tracks: topTracks(account)
      .slice(0, SHELF_LENGTH)
      .map(([track]) => track),
  }),

  'GET /api/plays/wrapped': ({ account }) => {
    const { plays } = account.music;
    const artists = ranking(plays, ({ track }) => splitArtistTitle(track).artist);
    return {
      has_data: plays.length > 0,
      total_plays: plays.length,
      total_minutes: plays.reduce((sum, { durationMs }) => sum + durationMs, 0) / 60_000,
      since: Math.floor((plays[0]?.at ?? 0) / 1000),
      top_artists: artists.slice(0, 5).map(([artist, count]) => ({ artist, plays: count })),
      top_tracks: topTracks(account)
        .slice(0, 5)
        .map(([track, count]) => ({ track_name: track, plays: count })),
    };
  },

  'POST /api/plays/clear': ({ account }) => {
    account.music.plays.length = 0;
    return {};
  },
});
