/** Songs to find and to be recommended: the sample songs as a catalogue of music. */

import { type Song, songs } from '../music/catalogue';
import { openRoutes, Refusal, routes } from '../routing';
import { audioContent, coverContent, songById, videoId } from '../sound';

interface Album {
  id: string;
  title: string;
  artist: string;
  songs: Song[];
}

const albums: readonly Album[] = [...new Set(songs.map(({ album }) => album))].map((title, index) => {
  const tracks = songs.filter(({ album }) => album === title);
  return { id: String(index + 1), title, artist: tracks[0]?.artist ?? '', songs: tracks };
});

/** The entries that hold every word of the text. */
function search<Entry>(
  entries: readonly Entry[],
  text: string | null,
  textOf: (entry: Entry) => string,
): Entry[] {
  const words = (text ?? '').toLowerCase().split(/\s+/).filter(Boolean);
  if (words.length === 0) return [];
  return entries.filter((entry) => words.every((word) => textOf(entry).toLowerCase().includes(word)));
}

const coverAddress = (origin: string, song: Song | undefined): string =>
  song ? `${origin}/api/catalogue/art/${song.id}?s=600` : '';

const trackRecord = (origin: string, song: Song) => ({
  id: song.id,
  title: song.title,
  artist: song.artist,
  album: song.album,
  cover: coverAddress(origin, song),
  duration: Math.round(song.durationMs / 1000),
  download_query: `${song.artist} - ${song.title}`,
  preview: `${origin}/api/catalogue/preview/${song.id}`,
});

const videoRecord = (song: Song) => ({
  title: `${song.artist} - ${song.title}`,
  url: `https://www.youtube.com/watch?v=${videoId(song)}`,
  artist: song.artist,
});

const shuffled = <Entry>(entries: readonly Entry[]): Entry[] =>
  entries
    .map((entry) => ({ entry, place: Math.random() }))
    .toSorted((a, b) => a.place - b.place)
    .map(({ entry }) => entry);

function knownSong(id: string): Song {
  const song = songById(id);
  if (!song) throw new Refusal('Diesen Titel gibt es nicht', 404);
  return song;
}

export const discoveryRoutes = [
  ...routes({
    'GET /api/recommendations': () => ({ tracks: shuffled(songs).slice(0, 10).map(videoRecord) }),

    'GET /api/new_releases': () => ({ tracks: songs.slice(-6).toReversed().map(videoRecord) }),

    'GET /api/discover/search': ({ query, origin }) => ({
      results: search(songs, query.get('q'), (song) => `${song.artist} ${song.title} ${song.album}`).map(
        (song) => trackRecord(origin, song),
      ),
    }),

    'GET /api/discover/albums': ({ query, origin }) => ({
      albums: search(albums, query.get('q'), (album) => `${album.artist} ${album.title}`).map((album) => ({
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
        text: songs
          .slice(0, 3)
          .map(({ artist, title }) => `${artist} - ${title}`)
          .join('\n'),
      };
    },
  }),

  // Pictures and previews of the catalogue have plain addresses, as other services' have.
  ...openRoutes({
    'GET /api/catalogue/art/:song': ({ params, query }) => {
      const song = knownSong(params.song);
      return coverContent({ name: song.trackName, song: song.id }, Number(query.get('s')));
    },
    'GET /api/catalogue/preview/:song': ({ params }) => audioContent(knownSong(params.song).id),
  }),
];
