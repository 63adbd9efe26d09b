/** An artist's page: what the catalogue and the account's own library hold of them. */

import { splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { findStreams, previewPath } from '../../streams';
import { releasesOf } from './album-routes';
import { artists, coverAddress } from './discovery-routes';

const NEW = 30 * 86_400_000;
const TOP = 24;

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

const ownTracks = ({ music }: Account, artist: string) =>
  [...music.library.keys()].filter((name) => isSame(splitArtistTitle(name).artist, artist));

type Artist = (typeof artists)[number];

const tile = (origin: string, { id, name, song }: Artist, reason?: string) => ({
  id,
  name,
  picture: coverAddress(origin, song),
  ...(reason && { reason }),
});

/** The same ones each time, from all over the catalogue. */
function neighbours({ id }: Artist, step: number): Artist[] {
  return Array.from({ length: 9 }, (_, index) => artists[(id + (index + 1) * step) % artists.length]).filter(
    (other) => other !== undefined && other.id !== id,
  ) as Artist[];
}

export const artistRoutes = routes({
  'GET /api/foryou/artist': ({ account, query, origin }) => {
    const [id, wanted] = [Number(query.get('id')), query.get('name') ?? ''];
    const known = artists.find((artist) => (id ? artist.id === id : isSame(artist.name, wanted)));
    const name = known?.name ?? wanted;
    const own = ownTracks(account, name);
    if (!known) {
      if (own.length === 0) throw new Refusal('Diesen Künstler gibt es nicht');
      const artist = { name, picture: '', fans: 0 };
      return { artist, albums: [], top: [], listeners_also: [], related: [], in_library: own };
    }
    return {
      artist: { name, picture: coverAddress(origin, known.song), fans: known.fans },
      albums: releasesOf(name).map((release) => ({
        id: release.id,
        title: release.title,
        artist: name,
        cover: coverAddress(origin, release.songs[0]),
        record_type: release.type,
        release_date: release.date,
        is_new: Date.now() - Date.parse(release.date) < NEW,
      })),
      top: findStreams(name)
        .filter((song) => song.artist === name)
        .slice(0, TOP)
        .map((song) => {
          const copy = own.find((track) => isSame(splitArtistTitle(track).title, song.title));
          return {
            id: song.id,
            artist: name,
            title: song.title,
            album: song.album,
            cover: coverAddress(origin, song),
            preview: origin + previewPath(song),
            ...(copy && { in_library: true, library_name: copy }),
          };
        }),
      listeners_also: neighbours(known, 37).map((other) => tile(origin, other, `Ähnlich wie ${name}`)),
      related: neighbours(known, 11).map((other) => tile(origin, other)),
      in_library: own,
    };
  },
});
