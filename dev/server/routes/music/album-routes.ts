/** Albums of the catalogue, with the singles and collections that only an artist's page and other albums lead to. */

import { Refusal, routes } from '../../routing';
import { type StreamSong, streamSongs } from '../../streams';
import { albums, coverAddress } from './discovery-routes';

const DAY = 86_400_000;
const GENRES = ['Indie Pop', 'Elektronik', 'Singer-Songwriter', 'Post-Punk', 'Ambient'];
const LARGEST = 300;

export interface Release {
  id: string;
  type: 'album' | 'single' | 'ep' | 'compile';
  title: string;
  artist: string;
  /** Year, month and day; empty where the catalogue doesn't know it. */
  date: string;
  songs: readonly StreamSong[];
}

const dayOf = (time: number) => new Date(time).toISOString().slice(0, 10);

/** Some months and days of the year in which the songs came out. */
function dateIn(year: number, seed: number): string {
  const twoDigits = (number: number) => String(number).padStart(2, '0');
  return `${year}-${twoDigits(1 + (seed % 12))}-${twoDigits(1 + (seed % 28))}`;
}

const ownSongs = new Map<string, StreamSong[]>();
for (const song of streamSongs) ownSongs.set(song.artist, [...(ownSongs.get(song.artist) ?? []), song]);

/** What an artist has published, the newest first. Every seventh one has a collection as long as they come. */
export function releasesOf(artist: string): Release[] {
  const songs = ownSongs.get(artist) ?? [];
  const [latest, second] = [songs.at(-1), songs.at(-2)];
  const seed = artist.length * 31 + (artist.charCodeAt(0) || 0);
  const own = albums.filter((album) => album.artist === artist);
  const extra = (type: Release['type'], title: string, date: string, tracks: readonly StreamSong[]) => ({
    id: `${own[0]?.id ?? ''}-${type}`,
    type,
    title,
    artist,
    date,
    songs: tracks,
  });
  const releases: Release[] = own.map(({ id, title, songs: tracks }) => ({
    id,
    title,
    artist,
    songs: tracks,
    type: 'album',
    date: dateIn(tracks[0]?.year ?? 2000, seed + Number(id)),
  }));
  if (latest) releases.push(extra('single', latest.title, dayOf(Date.now() - (seed % 40) * DAY), [latest]));
  if (second) releases.push(extra('ep', `${second.title} EP`, dateIn(second.year, seed), songs.slice(-4)));
  if (seed % 7 === 0) {
    const start = seed % (streamSongs.length - LARGEST);
    releases.push(extra('compile', `${artist} und Freunde`, '', streamSongs.slice(start, start + LARGEST)));
  }
  return releases.toSorted((a, b) => b.date.localeCompare(a.date));
}

export const albumRoutes = routes({
  'GET /api/album/:id': ({ params, origin }) => {
    const [base] = params.id.split('-');
    const releases = releasesOf(albums.find(({ id }) => id === base)?.artist ?? '');
    const release = releases.find(({ id }) => id === params.id);
    if (!release) throw new Refusal('Dieses Album gibt es nicht');
    const { id, type, title, artist, date, songs } = release;
    const seed = title.length;
    return {
      id,
      type,
      title,
      artist,
      release_date: date,
      artist_picture: seed % 5 === 0 ? '' : coverAddress(origin, ownSongs.get(artist)?.[0]),
      cover: coverAddress(origin, songs[0]),
      explicit: seed % 6 === 0,
      track_count: songs.length,
      duration_s: songs.reduce((sum, { duration }) => sum + duration, 0),
      genres: type === 'compile' ? [] : [GENRES[artist.length % GENRES.length]],
      label: type === 'single' ? '' : 'Deichgold Tonträger',
      tracks: songs.map((song, index) => ({
        title: song.title,
        artist: song.artist === artist ? '' : song.artist,
        explicit: seed % 6 === 0 && index % 3 === 1,
        duration_s: song.duration,
      })),
      more: releases
        .filter((other) => other.id !== id)
        .map((other) => ({
          id: other.id,
          title: other.title,
          cover: coverAddress(origin, other.songs[0]),
          year: other.date.slice(0, 4),
          type: other.type,
        })),
    };
  },
});
