/** The shelves that the server puts together for the user. */

import { isStreamName, splitArtistTitle } from '../../../../src/shared/track-name';
import type { Account } from '../../accounts';
import { Refusal, routes } from '../../routing';
import { type StreamSong, shuffled, streamSongs } from '../../streams';
import { keep } from '../../world';
import { albums, artists, coverAddress, trackRecord } from './discovery-routes';

/** One item of a shelf, with the texts by which the user hides it. */
interface Item {
  artist?: string;
  name?: string;
  title?: string;
}

interface Shelf {
  id: string;
  type: 'tracks' | 'albums' | 'artists';
  title: string;
  subtitle?: string;
  seed?: string;
  seed_picture?: string;
  items: Item[];
}

const DAY = 86_400_000;
const dateBefore = (days: number) => new Date(Date.now() - days * DAY).toISOString().slice(0, 10);

/** A song as the user knows it: from the library, if it is there. */
function track(account: Account, origin: string, song: StreamSong) {
  const start = `${song.artist} - ${song.title}.`;
  const own = [...account.music.library.keys()].find((name) => name.startsWith(start) && !isStreamName(name));
  return { ...trackRecord(origin, song), ...(own && { in_library: true, library_name: own }) };
}

/** What the user hasn't heard for long; of songs that only their owner has, nothing but the name is known. */
function forgotten(account: Account, origin: string): Item[] {
  return [...account.music.library.keys()].slice(0, 12).map((library_name) => {
    const { artist, title } = splitArtistTitle(library_name);
    const song = streamSongs.find((known) => known.artist === artist && known.title === title);
    return { artist, title, in_library: true, library_name, ...(song && trackRecord(origin, song)) };
  });
}

const KINDS = ['album', 'single', 'ep', 'album', 'compile'];

/** Days since the newest albums came out; the next one is still to come. */
const AGES = [-3, 0, 1, 4, 6, 12, 30, 75, 200, 364, 400, 900];

function newAlbums(origin: string) {
  return shuffled(albums)
    .slice(0, AGES.length)
    .map(({ id, title, artist, songs }, index) => ({
      id,
      title,
      artist,
      cover: coverAddress(origin, songs[0]),
      record_type: KINDS[index % KINDS.length],
      release_date: dateBefore(AGES[index] ?? 0),
      is_new: (AGES[index] ?? 0) < 7,
    }));
}

function similarArtists(origin: string, seeds: readonly string[]) {
  return shuffled(artists)
    .slice(0, 14)
    .map(({ id, name, song }, index) => ({
      id,
      name,
      picture: coverAddress(origin, song),
      reason: seeds.length > 0 ? `Ähnlich wie ${seeds[index % seeds.length]}` : 'Gerade oft gehört',
    }));
}

/** Whom the user has most songs of. */
function favourites({ music }: Account): string[] {
  const counts = new Map<string, number>();
  for (const name of music.library.keys()) {
    const { artist } = splitArtistTitle(name);
    if (artist) counts.set(artist, (counts.get(artist) ?? 0) + 1);
  }
  return [...counts].toSorted(([, a], [, b]) => b - a).map(([artist]) => artist);
}

function compute(account: Account, origin: string): Shelf[] {
  const seeds = favourites(account).slice(0, 3);
  const songs = (count: number, from: readonly StreamSong[] = streamSongs) =>
    shuffled(from)
      .slice(0, count)
      .map((song) => track(account, origin, song));
  const known = streamSongs.slice(0, 12);
  const seeded = (artist: string): Shelf => ({
    id: `seed_${artist}`,
    type: 'tracks',
    title: artist,
    subtitle: 'Weil du das hörst',
    seed: artist,
    seed_picture: coverAddress(
      origin,
      streamSongs.find((song) => song.artist === artist),
    ),
    items: songs(14),
  });
  const [first, ...others] = seeds.map(seeded);
  return [
    {
      id: 'for_you',
      type: 'tracks',
      title: 'Für dich',
      subtitle: seeds.length > 0 ? 'Dein Mix für heute' : 'Zum Kennenlernen',
      items: shuffled([...songs(5, known), ...songs(15)]),
    },
    ...(first ? [first] : []),
    { id: 'new_albums', type: 'albums', title: 'Neue Alben und Singles', items: newAlbums(origin) },
    {
      id: 'artists',
      type: 'artists',
      title: 'Künstler für dich',
      items: similarArtists(origin, seeds),
    },
    ...others,
    { id: 'again', type: 'tracks', title: 'Lange nicht gehört', items: forgotten(account, origin) },
    { id: 'charts', type: 'tracks', title: 'Charts', subtitle: 'Heute in Deutschland', items: songs(24) },
  ];
}

/** What each account is suggested, and what it doesn't want to see again. */
export const feeds = keep((_: Account) => ({ shelves: [] as Shelf[], hidden: new Set<string>() }));

const hides = (hidden: ReadonlySet<string>, { artist = '', name = '', title = '' }: Item) =>
  [artist, name, `${artist} - ${title}`].some((text) => hidden.has(text.toLowerCase()));

export const forYouRoutes = routes({
  'GET /api/foryou/feed': ({ account, query, origin }) => {
    const feed = feeds(account);
    if (feed.shelves.length === 0 || query.has('refresh')) feed.shelves = compute(account, origin);
    const shelves = feed.shelves.map((shelf) => ({
      ...shelf,
      items: shelf.items.filter((item) => !hides(feed.hidden, item)),
    }));
    return { shelves: shelves.filter(({ items }) => items.length > 0) };
  },

  'POST /api/foryou/hide': ({ account, body }) => {
    const text = body.text('track') || body.text('artist');
    if (text === '') throw new Refusal('Was soll nicht mehr vorgeschlagen werden?');
    feeds(account).hidden.add(text.toLowerCase());
    return {};
  },
});
