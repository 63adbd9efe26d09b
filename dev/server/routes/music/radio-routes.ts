/** Radio: stations that play the sample songs around the clock, and the published playlists of all accounts. */

import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { onAir, stationContent } from '../../radio-sound';
import { type Call, openRoutes, Refusal, routes } from '../../routing';
import { audioContent, coverContent } from '../../sound';
import { keep } from '../../world';
import { findTrack } from './library-routes';

interface Station {
  station_uuid: string;
  name: string;
  url: string;
  favicon: string;
  country: string;
  tags: string;
}

/** The stations differ in the song with which they begin. */
const programmes = [
  { id: 'fluss', name: 'Radio Flussufer', state: 'Bremen', tags: 'pop,elektro', firstSong: 0 },
  { id: 'nacht', name: 'Nachtwelle', state: 'Berlin', tags: 'techno,house', firstSong: 4 },
  { id: 'deich', name: 'Deichfunk', state: 'Niedersachsen', tags: 'indie,ballade', firstSong: 8 },
];

type Programme = (typeof programmes)[number];

const stationOf = ({ id, name, state, tags }: Programme, origin: string): Station => ({
  station_uuid: id,
  name,
  url: `${origin}/api/radio/stations/${id}`,
  favicon: `${origin}/api/radio/stations/${id}/logo`,
  country: `Deutschland, ${state}`,
  tags,
});

function programmeOf(id: string): Programme {
  const programme = programmes.find((known) => known.id === id);
  if (!programme) throw new Refusal('Diesen Sender gibt es nicht', 404);
  return programme;
}

const favourites = keep((_: Account) => new Map<string, Readonly<Record<string, unknown>>>());

/** A track that its owner sends; the rest of the owner's library stays private. */
function publishedTrack({ world, params }: Call<'owner' | 'track'>): ReturnType<typeof findTrack> {
  const owner = world.account(params.owner);
  const published = [...(owner?.music.playlists.values() ?? [])].filter(({ isPublic }) => isPublic);
  if (!owner || !published.some(({ tracks }) => tracks.includes(params.track))) {
    throw new Refusal('Diesen Titel gibt es nicht', 404);
  }
  return findTrack(owner, params.track);
}

export const radioRoutes = [
  ...routes({
    'GET /api/radio/top': ({ origin }) => ({
      stations: programmes.map((programme) => stationOf(programme, origin)),
    }),

    'GET /api/radio/search': ({ query, origin }) => {
      const text = (query.get('q') ?? '').toLowerCase();
      const state = query.get('state') ?? '';
      const found = programmes.filter(
        (programme) =>
          `${programme.name} ${programme.tags}`.toLowerCase().includes(text) &&
          (state === '' || programme.state === state),
      );
      return { stations: found.map((programme) => stationOf(programme, origin)) };
    },

    'GET /api/radio/favorites': ({ account }) => ({ stations: [...favourites(account).values()] }),

    'POST /api/radio/favorites/add': ({ account, body }) => {
      const id = body.text('station_uuid');
      if (id === '' || body.text('url') === '') throw new Refusal('Dieser Sender ist unvollständig');
      favourites(account).set(id, body.record);
      return {};
    },

    'POST /api/radio/favorites/remove': ({ account, body }) => {
      favourites(account).delete(body.text('station_uuid'));
      return {};
    },

    'GET /api/radio/community': ({ world }) => ({
      stations: world.accounts.flatMap(({ id, name: ownerName, music }) =>
        [...music.playlists]
          .filter(([, { isPublic }]) => isPublic)
          .map(([name, { tracks }]) => ({ owner_id: id, owner_name: ownerName, name, count: tracks.length })),
      ),
    }),

    'GET /api/radio/community/tracks': ({ world, query }) => {
      const owner = world.account(query.get('owner_id') ?? '');
      const playlist = owner?.music.playlists.get(query.get('name') ?? '');
      if (!playlist?.isPublic) throw new Refusal('Diesen Sender gibt es nicht mehr', 404);
      return { tracks: playlist.tracks };
    },

    'GET /api/radio/community/stream/:owner/:track': (call) => audioContent(publishedTrack(call).song),

    'GET /api/radio/community/art/:owner/:track': (call) =>
      coverContent(publishedTrack(call), Number(call.query.get('s'))),

    'POST /api/radio/identify': ({ account, body, origin }) => {
      const address = body.text('stream_url');
      if (address === '') return splitArtistTitle(findTrack(account, body.text('track_name')).name);
      const programme = programmes.find((known) => stationOf(known, origin).url === address);
      if (!programme) throw new Refusal('Der Song wurde nicht erkannt', 404);
      const { song } = onAir(programme.firstSong);
      return { artist: song.artist, title: song.title };
    },
  }),

  // A station's address is public, as on the air.
  ...openRoutes({
    'GET /api/radio/stations/:id': ({ params }) => stationContent(programmeOf(params.id).firstSong),

    'GET /api/radio/stations/:id/logo': ({ params }) =>
      coverContent({ name: programmeOf(params.id).name }, 200),
  }),
];
