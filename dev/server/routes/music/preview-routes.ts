/** 30-second previews: the server's own route, and a stand-in for the public interface that the program asks first. */

import { openRoutes, Refusal, routes } from '../../routing';
import { findStreams, previewPath, streamSong } from '../../streams';

/** Queries may name fields: artist:"…" track:"…". */
const plainQuery = (query: string | null): string => (query ?? '').replace(/\b(artist|track):|"/g, '');

export const previewRoutes = [
  ...routes({
    'GET /api/preview': ({ query }) => {
      const [artist, title] = [query.get('artist') ?? '', query.get('title') ?? ''];
      const song = streamSong(query.get('id') ?? '') ?? findStreams(`${artist} ${title}`)[0];
      if (!song) throw new Refusal('Keine Hörprobe gefunden', 404);
      return { url: previewPath(song) };
    },
  }),

  ...openRoutes({
    'GET /api/public/track/:id': ({ params, origin }) => {
      // The public interface numbers its tracks.
      const song = streamSong(`clip-${params.id}`);
      return song ? { preview: origin + previewPath(song) } : {};
    },
    'GET /api/public/search': ({ query, origin }) => ({
      data: findStreams(plainQuery(query.get('q')))
        .slice(0, Number(query.get('limit')) || 25)
        .map((song) => ({ title: song.title, preview: origin + previewPath(song) })),
    }),
  }),
];
