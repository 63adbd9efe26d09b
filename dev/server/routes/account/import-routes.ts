/** Playlists and likes from other services: songs are recognised one after the other, and some aren't found. */

import { createHash, randomUUID } from 'node:crypto';
import type { TrackName } from '../../../../src/shared/records';
import { streamName, stripExt } from '../../../../src/shared/track-name';
import { type Account, LIKES } from '../../accounts';
import { connections } from '../../outside/sign-in';
import { type ListedSong, readFile, readLines, type SongList } from '../../outside/song-lists';
import { spotifyLibrary, spotifyLikes, spotifyPlaylists } from '../../outside/spotify';
import { type Answer, type Fields, Refusal, routes } from '../../routing';
import { nameOfStream, type StreamSong, songOfVideo, streamSongs } from '../../streams';
import { keep } from '../../world';

const MOST_SONGS = 2000;
const SONGS_PER_SECOND = 400;
/** So many are recognised within the first request. */
const AT_ONCE = 100;
const SAMPLE = 8;
const LONGEST_NAME = 80;
/** Of so many songs that only a service's id names, one isn't found. */
const ONE_LOST_OF = 25;

interface Job {
  name: string;
  songs: readonly ListedSong[];
  capped: boolean;
  startedAt: number;
}
const jobs = keep((_: Account) => new Map<string, Job>());

const key = (artist: string, title: string) => `${artist}\n${title}`.toLowerCase();
const byName = new Map(streamSongs.map((song) => [key(song.artist, song.title), song]));
const byTitle = new Map(streamSongs.map((song) => [song.title.toLowerCase(), song]));

/** The song that an id of another service stands for, always the same one. */
function songOfId(id: string): StreamSong | undefined {
  const number = createHash('sha1').update(id).digest().readUInt32BE();
  return (
    songOfVideo(id) ?? (number % ONE_LOST_OF === 0 ? undefined : streamSongs[number % streamSongs.length])
  );
}

function recognise({ artist, title, id }: ListedSong): TrackName | undefined {
  const song = id ? songOfId(id) : artist ? byName.get(key(artist, title)) : byTitle.get(title.toLowerCase());
  if (song) return nameOfStream(song);
  return artist && title ? streamName(artist, title) : undefined;
}

const listOf = (name: string, songs: readonly StreamSong[]): SongList => ({
  name,
  songs: songs.map(({ artist, title }) => ({ artist, title })),
});

function readLink(link: string): SongList {
  const url = URL.canParse(link) ? new URL(link) : undefined;
  if (!url || !/(^|\.)(spotify|apple|deezer|youtube)\.com$|^youtu\.be$/.test(url.hostname)) {
    throw new Refusal('Diesen Link kennt Kavoron nicht – geht mit Spotify, Apple Music, Deezer und YouTube');
  }
  const id =
    url.searchParams.get('list') ?? /\/(?:playlist|album)\/(?:.*\/)?([^/]+)$/.exec(url.pathname)?.[1];
  if (!id) throw new Refusal('Das ist kein Link zu einer Playlist oder einem Album');
  const known = spotifyPlaylists.find((playlist) => playlist.id === id);
  if (known) return listOf(known.name, known.songs);
  const first = createHash('sha1').update(id).digest().readUInt16BE() % (streamSongs.length - 40);
  return listOf('Unterwegs', streamSongs.slice(first, first + 40));
}

function readText(text: string, name: string): SongList {
  const [line = '', ...others] = text.split(/\r?\n/).filter((entry) => entry.trim());
  const isList = others.length === 0 && /^https?:.*(playlist|album|list=)/.test(line.trim());
  return isList ? readLink(line.trim()) : { name, songs: readLines(text) };
}

function requireSpotify(account: Account): void {
  if (!connections(account).has('spotify')) throw new Refusal('Melde dich zuerst bei Spotify an', 403);
}

/** One list, or several of which the user chooses one. */
function readSource(account: Account, body: Fields): SongList[] {
  const source = body.text('source');
  if (source === 'link') return [readLink(body.text('url').trim())];
  if (source === 'text') return [readText(body.text('text'), body.text('name'))];
  if (source === 'file') {
    const lists = readFile(body.text('filename'), body.text('content'));
    const picked = 'pick' in body.record ? lists[body.number('pick')] : undefined;
    return picked ? [picked] : lists;
  }
  requireSpotify(account);
  if (source === 'spotify_liked') return [listOf('Lieblingssongs (Spotify)', spotifyLikes)];
  const playlist = spotifyPlaylists.find(({ id }) => id === body.text('id'));
  if (!playlist) throw new Refusal('Diese Playlist gibt es bei Spotify nicht mehr', 404);
  return [listOf(playlist.name, playlist.songs)];
}

function jobOf(account: Account, id: string): Job {
  const job = jobs(account).get(id);
  if (!job) throw new Refusal('Diese Vorschau gibt es nicht mehr – bitte nochmal prüfen', 404);
  return job;
}

const songsIn = ({ songs }: Job): TrackName[] => [...new Set(songs.flatMap((song) => recognise(song) ?? []))];

/** How far the job is, and in the end what it has found. */
function progressOf(account: Account, id: string): Answer {
  const job = jobOf(account, id);
  const total = job.songs.length;
  const done = AT_ONCE + Math.floor(((Date.now() - job.startedAt) / 1000) * SONGS_PER_SECOND);
  if (done < total) return { pending: id, done, total };
  const names = songsIn(job);
  if (names.length === 0) throw new Refusal('Keinen dieser Songs gefunden');
  const { name, capped } = job;
  return { code: id, name, capped, total: names.length, sample: names.slice(0, SAMPLE).map(stripExt) };
}

/** Adds what a playlist doesn't have yet, whatever video it plays. */
function addTo({ music }: Account, name: string, names: readonly TrackName[]): TrackName[] {
  const playlist = music.playlists.get(name) ?? { tracks: [], isPublic: false };
  music.playlists.set(name, playlist);
  const held = new Set(playlist.tracks.map(stripExt));
  const added = names.filter((track) => !held.has(stripExt(track)));
  playlist.tracks.push(...added);
  return added;
}

export const importRoutes = routes({
  'GET /api/spotify/library': ({ account, origin }) => {
    requireSpotify(account);
    return spotifyLibrary(origin);
  },

  'POST /api/import/preview': ({ account, body }) => {
    const lists = readSource(account, body);
    const [list, ...others] = lists;
    if (others.length > 0)
      return { choose: lists.map(({ name, songs }, i) => ({ i, name, count: songs.length })) };
    if (!list || list.songs.length === 0) throw new Refusal('Darin hat Kavoron keine Songs gefunden');
    const { name, songs } = list;
    const id = randomUUID();
    const capped = songs.length > MOST_SONGS;
    jobs(account).set(id, { name, capped, songs: songs.slice(0, MOST_SONGS), startedAt: Date.now() });
    return progressOf(account, id);
  },

  'GET /api/import/progress': ({ account, query }) => progressOf(account, query.get('id') ?? ''),

  // A second start of the same preview adds nothing, so that a lost answer can be asked for again.
  'POST /api/import/start': ({ account, body }) => {
    const job = jobOf(account, body.text('code'));
    const likes = body.text('target') === 'likes';
    const name = likes ? LIKES : (body.text('name').trim() || job.name).slice(0, LONGEST_NAME);
    const found = songsIn(job);
    const names = addTo(account, name, found);
    return { likes, name, total: found.length, added: names.length, names };
  },
});
