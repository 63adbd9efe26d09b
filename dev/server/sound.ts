/** The audio and the cover of every track that the practice server knows. */

import { createHash } from 'node:crypto';
import { clamp } from '../../src/shared/clamp';
import type { TrackName } from '../../src/shared/records';
import { isStreamName, stripExt, videoIdOf } from '../../src/shared/track-name';
import type { Account, Track } from './accounts';
import { bytesContent, type Content, fileContent } from './content';
import { type Song, songs } from './music/catalogue';
import { coverFor, songCover } from './music/covers';
import { clipFile, songFile } from './music/files';
import { Refusal } from './routing';

const songsById = new Map(songs.map((song) => [song.id, song]));

export const songById = (id: string): Song | undefined => songsById.get(id);

/** The ids that the songs have as videos; a streamed song's name ends in one. */
const songsByVideo = new Map(songs.map((song) => [videoId(song), song]));

export function videoId({ id }: Pick<Song, 'id'>): string {
  return createHash('sha1').update(id).digest('base64url').slice(0, 11);
}

/** The song of the name's video, or the best match for a name that has none. */
export function songOfStream(name: TrackName): Song | undefined {
  const video = videoIdOf(name);
  return video ? songsByVideo.get(video) : findSongs(stripExt(name))[0];
}

/** The track of the account's library, or a streamed song, which everybody may hear. */
export function knownTrack(
  { music }: Account,
  name: TrackName,
): (Pick<Track, 'name'> & Partial<Track>) | undefined {
  const track = music.library.get(name);
  if (track || !isStreamName(name)) return track;
  const song = songOfStream(name);
  return { name, ...(song && { song: song.id }) };
}

/** The songs that hold every word of the text, or the one that a link to its video names. */
export function findSongs(text: string): Song[] {
  const words = text
    .toLowerCase()
    .split(/[\s-]+/)
    .filter(Boolean);
  return songs.filter((song) => {
    const all = `${song.artist} ${song.title} ${song.album}`.toLowerCase();
    return words.every((word) => all.includes(word)) || text.includes(videoId(song));
  });
}

/** The song with this artist and title, whatever the letter case. */
export function songNamed(artist: string, title: string): Song | undefined {
  const wanted = `${artist}\n${title}`.toLowerCase();
  return songs.find((song) => `${song.artist}\n${song.title}`.toLowerCase() === wanted);
}

/** Of a track that has only a name. */
const CLIP_SECONDS = 20;

/** The song's own sound, or a short clip for a track that has only a name. */
export async function audioContent(songId: string | undefined): Promise<Content> {
  const song = songsById.get(songId ?? '');
  return fileContent(await (song ? songFile(song) : clipFile({ seconds: CLIP_SECONDS })));
}

/** How long that sounds, in milliseconds. */
export const audioLength = (songId: string | undefined): number =>
  songsById.get(songId ?? '')?.durationMs ?? CLIP_SECONDS * 1000;

/** How long a file of ours sounds, as its head tells; without an end for any other. */
export function soundLength(bytes: Buffer): number {
  if (!bytes.subarray(0, 4).equals(Buffer.from('fLaC'))) return Number.POSITIVE_INFINITY;
  const samplesPerSecond = bytes.readUIntBE(18, 3) >> 4;
  const samples = bytes.readUIntBE(21, 5) % 2 ** 36;
  return (samples / samplesPerSecond) * 1000;
}

const covers = new Map<string, Content | undefined>();
const MOST_COVERS = 2000;
/** For 30 days: without it, every view of the library would load all covers again. */
const KEPT = { 'Cache-Control': 'public, max-age=2592000' };

/** In tests, where songs are tones, covers are small: a big one takes long to draw, here and in the program. */
const largestEdge = (): number => (process.env['KAVORON_PRACTICE_TONES'] === '1' ? 160 : 1200);

/** The picture of the track's song, or one made from the name of a track without a song. */
export function coverContent(
  { name, song: id = '' }: { name: TrackName; song?: string | undefined },
  edge: number,
): Content {
  const size = clamp(Math.round(edge) || 600, 16, largestEdge());
  const key = `${size}/${id || name}`;
  if (!covers.has(key)) {
    const song = songsById.get(id);
    const picture = song ? songCover(song, size) : coverFor(stripExt(name), size);
    if (covers.size >= MOST_COVERS) covers.clear();
    covers.set(key, picture && { ...bytesContent(picture, 'image/png'), headers: KEPT });
  }
  const cover = covers.get(key);
  if (!cover) throw new Refusal('Dieser Titel hat kein Cover', 404);
  return cover;
}

/** The song's words as the lyrics route sends them: with and without the time of each line. */
export function lyricsOf({ lyrics }: Song): { syncedLyrics: string; plainLyrics: string } {
  return {
    syncedLyrics: lyrics.map(({ startMs, text }) => `[${timeStamp(startMs)}]${text}`).join('\n'),
    plainLyrics: lyrics.map(({ text }) => text).join('\n'),
  };
}

/** For instance 01:07.25. */
export function timeStamp(milliseconds: number): string {
  const hundredths = Math.round(milliseconds / 10);
  const pad = (value: number): string => String(value).padStart(2, '0');
  return `${pad(Math.floor(hundredths / 6000))}:${pad(Math.floor(hundredths / 100) % 60)}.${pad(hundredths % 100)}`;
}
