/** Streams beyond the search: links, similar songs, Smart Shuffle, and what the program tells ahead of time. */

import type { TrackName } from '../../../../src/shared/records';
import { splitArtistTitle, stripExt } from '../../../../src/shared/track-name';
import { type Account, LIKES } from '../../accounts';
import { type Fields, Refusal, routes } from '../../routing';
import { videoId } from '../../sound';
import {
  coverPath,
  findStreams,
  nameOfStream,
  type StreamSong,
  shuffled,
  songOfVideo,
  streamSongs,
} from '../../streams';
import { keep } from '../../world';

/** What an account's program has asked and told here, for tests to count. */
export const instantPlayCalls = keep((_: Account): { action: string; body: Fields['record'] }[] => []);

const noted = (account: Account, action: string, body: Fields): void => {
  instantPlayCalls(account).push({ action, body: body.record });
};

/** Songs that aren't among the tracks, as files or as streams: others by the artist first, then the sample songs. */
function similarTo(seed: TrackName, tracks: Iterable<TrackName>): TrackName[] {
  const known = new Set([seed, ...tracks].map(stripExt));
  const { artist } = splitArtistTitle(seed);
  const rank = (song: StreamSong): number =>
    Number(song.artist !== artist) + Number(song.id.startsWith('clip-'));
  return shuffled(streamSongs)
    .toSorted((a, b) => rank(a) - rank(b))
    .map(nameOfStream)
    .filter((name) => !known.has(stripExt(name)));
}

const SERVICES: Readonly<Record<string, string>> = {
  'youtube.com': 'YouTube',
  'music.youtube.com': 'YouTube Music',
  'youtu.be': 'YouTube',
  'open.spotify.com': 'Spotify',
  'music.apple.com': 'Apple Music',
  'deezer.com': 'Deezer',
  'soundcloud.com': 'SoundCloud',
};

/** The video that a link names, or the song whose title stands in it. */
function songOfLink({ pathname, searchParams }: URL): StreamSong | undefined {
  const last = pathname.split('/').at(-1) ?? '';
  return songOfVideo(searchParams.get('v') ?? last) ?? findStreams(last.replaceAll('-', ' '))[0];
}

function readLink(link: string, origin: string): Record<string, unknown> {
  const address = link.includes('://') ? link : `https://${link}`;
  const url = URL.canParse(address) ? new URL(address) : undefined;
  const source = url && SERVICES[url.hostname.replace(/^www\./, '')];
  if (!source) throw new Refusal('Unter diesem Link gibt es keinen Song');
  if (/\/(playlist|album|sets)\b/.test(url.pathname)) return { kind: 'playlist', source };
  const song = songOfLink(url);
  if (!song) throw new Refusal('Unter diesem Link gibt es keinen Song', 404);
  const { artist, title } = song;
  const cover = origin + coverPath(song);
  return { kind: 'track', artist, title, vid: videoId(song), name: nameOfStream(song), cover, source };
}

/** Every fifth song of a Smart Shuffle is a recommendation. */
const SONGS_PER_RECOMMENDATION = 4;

export const instantPlayRoutes = routes({
  'GET /api/play/link': ({ query, origin }) => readLink(query.get('url') ?? '', origin),

  'POST /api/play/radio': ({ account, body }) => {
    noted(account, 'radio', body);
    const without = new Set(body.texts('exclude'));
    const count = body.number('n') || 10;
    const own = shuffled([...account.music.library.keys()]).filter((name) => !without.has(name));
    // The further the balance lies on the side of known songs, the more come from the account's own library.
    const known = own.slice(0, Math.round((count * (1 - body.number('mix'))) / 2));
    const similar = similarTo(body.text('seed'), [...without, ...known]).slice(0, count - known.length);
    return { tracks: shuffled([...known, ...similar]).map((name) => ({ name })) };
  },

  'POST /api/play/feedback': ({ account, body }) => {
    noted(account, 'feedback', body);
    return {};
  },

  'POST /api/flow/prepare': ({ account, body }) => {
    noted(account, 'prepare', body);
    return {};
  },

  'POST /api/flow/warm': ({ account, body }) => {
    noted(account, 'warm', body);
    return {};
  },

  'POST /api/flow/smartshuffle': ({ account, body }) => {
    noted(account, 'smartshuffle', body);
    const given = body.texts('names');
    const playlist = account.music.playlists.get(
      body.text('source') === 'playlist' ? body.text('name') : LIKES,
    );
    const names = shuffled(given.length > 0 ? given : (playlist?.tracks ?? []));
    if (names.length === 0) throw new Refusal('Dafür brauchst du erst ein paar Lieblingssongs');
    const recommended = similarTo(names[0] ?? '', names);
    const tracks = names.flatMap((name, index) => {
      const extra = (index + 1) % SONGS_PER_RECOMMENDATION === 0 && recommended.shift();
      return [{ name }, ...(extra ? [{ name: extra, smart: true }] : [])];
    });
    return { tracks, smart: tracks.length - names.length };
  },
});
