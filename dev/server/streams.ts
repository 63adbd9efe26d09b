/** All music that can be found and streamed: the sample songs, and many invented ones that sound as a short clip. */

import type { TrackName } from '../../src/shared/records';
import { splitArtistTitle, streamName } from '../../src/shared/track-name';
import { inventedTracks } from './invented-libraries';
import { songs } from './music/catalogue';
import { videoId } from './sound';

export interface StreamSong {
  id: string;
  artist: string;
  title: string;
  album: string;
  year: number;
  /** In seconds. */
  duration: number;
}

const INVENTED_SONGS = 5000;

export const streamSongs: readonly StreamSong[] = [
  ...songs.map(({ id, artist, title, album, year, durationMs }) => ({
    id,
    artist,
    title,
    album,
    year,
    duration: Math.round(durationMs / 1000),
  })),
  ...inventedTracks(INVENTED_SONGS).map(({ name, duration_s: duration }, index) => {
    const { artist, title } = splitArtistTitle(name);
    return {
      id: `clip-${index}`,
      artist,
      title,
      album: `${artist} live`,
      year: 1990 + (index % 35),
      duration,
    };
  }),
];

const byId = new Map(streamSongs.map((song) => [song.id, song]));
export const streamSong = (id: string): StreamSong | undefined => byId.get(id);

const byVideo = new Map(streamSongs.map((song) => [videoId(song), song]));
export const songOfVideo = (id: string): StreamSong | undefined => byVideo.get(id);

export const nameOfStream = (song: StreamSong): TrackName =>
  streamName(song.artist, song.title, videoId(song));

/** Where the catalogue's routes have a song's picture and its preview. */
export const coverPath = ({ id }: StreamSong): string => `/api/catalogue/art/${id}?s=600`;
export const previewPath = ({ id }: StreamSong): string => `/api/catalogue/preview/${id}`;

/** The entries that hold every word of the text. */
export function search<Entry>(
  entries: readonly Entry[],
  text: string | null,
  textOf: (entry: Entry) => string,
): Entry[] {
  const words = (text ?? '').toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return [];
  return entries.filter((entry) => {
    const all = textOf(entry).toLowerCase();
    return words.every((word) => all.includes(word));
  });
}

export const findStreams = (text: string | null): StreamSong[] =>
  search(streamSongs, text, ({ artist, title, album }) => `${artist} ${title} ${album}`);

export const shuffled = <Entry>(entries: readonly Entry[]): Entry[] =>
  entries
    .map((entry) => ({ entry, place: Math.random() }))
    .toSorted((a, b) => a.place - b.place)
    .map(({ entry }) => entry);
