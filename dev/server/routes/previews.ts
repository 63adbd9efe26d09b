/** 30-second previews: the server's own route, and a stand-in for the public interface that the program asks first. */

import { openRoutes, Refusal, routes } from '../routing';
import { findStreams, type StreamSong, streamSong } from '../streams';

const addressOf = (song: StreamSong): string => `/api/catalogue/preview/${song.id}`;

/** The public interface numbers its tracks; queries may name fields: artist:"…" track:"…". */
const plainQuery = (query: string | null): string => (query ?? '').replace(/\b(artist|track):|"/g, '');

export const previewRoutes = [
  ...routes({
    'GET /api/preview': ({ query }) => {
      const [artist, title] = [query.get('artist') ?? '', query.get('title') ?? ''];
      const song = streamSong(query.get('id') ?? '') ?? findStreams(`${artist} ${title}`)[0];
      if (!song) throw new Refusal('Keine Hörprobe gefunden', 404);
      return { url: addressOf(song) };
    },
  }),

  ...openRoutes({
    'GET /api/public/track/:id': ({ params, origin }) => {
      const song = streamSong(`clip-${params.id}`);
      return song ? { preview: origin + addressOf(song) } : {};
    },
    'GET /api/public/search': ({ query, origin }) => ({
      data: findStreams(plainQuery(query.get('q')))
        .slice(0, Number(query.get('limit')) || 25)
        .map((song) => ({ title: song.title, preview: origin + addressOf(song) })),
    }),
  }),
];
