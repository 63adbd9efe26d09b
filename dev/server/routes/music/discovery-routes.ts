/** Songs, albums and artists to find and to be recommended. */

import { type Song, songs } from '../../music/catalogue';
import { openRoutes, Refusal, routes } from '../../routing';
import { audioContent, coverContent, songById, videoId } from '../../sound';
import {
  coverPath,
  findStreams,
  nameOfStream,
  previewPath,
  type StreamSong,
  search,
  shuffled,
  streamSong,
  streamSongs,
} from '../../streams';

const MOST_HITS = 200;

export interface Album {
  id: string;
  title: string;
  artist: string;
  songs: StreamSong[];
}

function songsBy(field: 'album' | 'artist'): [name: string, songs: StreamSong[]][] {
  const groups = new Map<string, StreamSong[]>();
  for (const song of streamSongs) groups.set(song[field], [...(groups.get(song[field]) ?? []), song]);
  return [...groups];
}

export const albums: readonly Album[] = songsBy('album').map(([title, tracks], index) => ({
  id: String(index + 1),
  title,
  artist: tracks[0]?.artist ?? '',
  songs: tracks,
}));

export const artists = songsBy('artist').map(([name, tracks], index) => ({
  id: index + 1,
  name,
  song: tracks[0],
  fans: (name.length * 7919) ** 2 % 3_000_000,
}));

export const coverAddress = (origin: string, song: StreamSong | undefined): string =>
  song ? origin + coverPath(song) : '';

export const trackRecord = (origin: string, song: StreamSong) => ({
  id: song.id,
  title: song.title,
  artist: song.artist,
  album: song.album,
  cover: coverAddress(origin, song),
  duration: song.duration,
  download_query: `${song.artist} - ${song.title}`,
  preview: origin + previewPath(song),
});

const videoRecord = (song: Song) => ({
  title: `${song.artist} - ${song.title}`,
  url: `https://www.youtube.com/watch?v=${videoId(song)}`,
  artist: song.artist,
});

function knownSong(id: string): StreamSong {
  const song = streamSong(id);
  if (!song) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return song;
}

export const discoveryRoutes = [
  ...routes({
    'GET /api/recommendations': () => ({ tracks: shuffled(songs).slice(0, 10).map(videoRecord) }),

    'GET /api/new_releases': () => ({ tracks: songs.slice(-6).toReversed().map(videoRecord) }),

    'GET /api/discover/search': ({ query, origin }) => ({
      results: findStreams(query.get('q'))
        .slice(0, MOST_HITS)
        .map((song) => trackRecord(origin, song)),
    }),

    'GET /api/search/platform': ({ query, origin }) => ({
      tracks: findStreams(query.get('q'))
        .slice(0, Number(query.get('n')) || 25)
        .map((song) => ({
          title: song.title,
          artist: song.artist,
          duration: song.duration,
          cover: coverAddress(origin, song),
          ...(query.get('src') === 'yt' ? { vid: videoId(song) } : { name: nameOfStream(song) }),
        })),
    }),

    'GET /api/foryou/search_artists': ({ account, query, origin }) => ({
      artists: search(artists, query.get('q'), ({ name }) => name)
        .slice(0, 24)
        .map(({ song, ...artist }) => ({
          ...artist,
          picture: coverAddress(origin, song),
          in_library: [...account.music.library.keys()].filter((name) => name.startsWith(`${artist.name} - `))
            .length,
          exact: artist.name.toLowerCase() === query.get('q')?.trim().toLowerCase(),
        })),
    }),

    'GET /api/discover/albums': ({ query, origin }) => ({
      albums: search(albums, query.get('q'), (album) => `${album.artist} ${album.title}`)
        .slice(0, MOST_HITS)
        .map((album) => ({
          id: album.id,
          title: album.title,
          artist: album.artist,
          cover: coverAddress(origin, album.songs[0]),
          year: album.songs[0]?.year ?? 0,
        })),
    }),

    'GET /api/discover/album/:id': ({ params, origin }) => {
      const album = albums.find(({ id }) => id === params.id);
      if (!album) throw new Refusal('Dieses Album gibt es nicht', 404);
      return {
        title: album.title,
        artist: album.artist,
        cover: coverAddress(origin, album.songs[0]),
        track_count: album.songs.length,
        deezer_url: `https://www.deezer.com/album/${album.id}`,
        tracks: album.songs.map((song) => trackRecord(origin, song)),
      };
    },
  }),

  ...openRoutes({
    // Nothing here can read a picture: each passes for a screenshot of the same three songs.
    'POST /api/ocr/scan': ({ body }) => {
      if (body.text('image_base64') === '') throw new Refusal('Das Bild ist leer');
      return {
        text: ['21:47', ...songs.slice(0, 3).map(({ artist, title }) => `${artist} - ${title}`), '3:07'].join(
          '\n',
        ),
      };
    },
  }),

  // Pictures and previews of the catalogue have plain addresses, as other services' have.
  ...openRoutes({
    'GET /api/catalogue/art/:song': ({ params, query }) => {
      const song = knownSong(params.song);
      const name = nameOfStream(song);
      return coverContent({ name, ...(songById(song.id) && { song: song.id }) }, Number(query.get('s')));
    },
    'GET /api/catalogue/preview/:song': ({ params }) => audioContent(knownSong(params.song).id),
  }),
];
