/** What the server suggests, in the feed and on an artist's page. */
import type { TrackName } from '../../../shared/records';
import { streamName } from '../../../shared/track-name';
import type { InstantPlayEntry } from '../../facades/music';

export interface FeedTrack {
  id?: string | number;
  artist: string;
  title: string;
  album?: string;
  cover?: string;
  /** The address of 30 seconds, which expires. */
  preview?: string;
  in_library?: boolean;
  /** The copy in the user's library. */
  library_name?: TrackName;
  /** Finds the song when it is downloaded. */
  download_query?: string;
}

export interface FeedAlbum {
  id: string | number;
  title: string;
  artist?: string;
  cover?: string;
  /** "single", "ep" or "compile"; anything else is an album. */
  record_type?: string;
  /** Such as "2026-11-25"; older ones may lack day and month. */
  release_date?: string;
  is_new?: boolean;
}

export interface FeedArtist {
  id?: string | number;
  name: string;
  picture?: string;
  /** Why the artist is suggested. */
  reason?: string;
}

export type FeedItems =
  /** Rows stand in columns of four, in a chart with their ranks. */
  | { look: 'rows' | 'chart' | 'cards'; items: readonly FeedTrack[] }
  | { look: 'albums'; items: readonly FeedAlbum[] }
  | { look: 'artists'; items: readonly FeedArtist[] };

export interface FeedShelf {
  id: string;
  title: string;
  /** Stands above the title. */
  subtitle?: string;
  /** The artist to whom the shelf goes back. */
  seed?: string;
  seed_picture?: string;
  content: FeedItems;
}

type Raw = Readonly<Record<string, unknown>>;

const records = (list: unknown): Raw[] =>
  Array.isArray(list) ? list.filter((entry) => entry instanceof Object) : [];

/** The items of a list as it came: none lacks the texts that name it, and nothing is null. */
export function readItems<Item extends FeedTrack | FeedAlbum | FeedArtist>(list: unknown): Item[] {
  return records(list).map((item) => ({
    ...Object.fromEntries(Object.entries(item).filter(([, value]) => value !== null)),
    ...Object.fromEntries(['artist', 'title', 'name'].map((key) => [key, String(item[key] ?? '')])),
  })) as unknown as Item[];
}

function readContent({ id, type, items }: Raw): FeedItems {
  if (type === 'albums') return { look: 'albums', items: readItems(items) };
  if (type === 'artists') return { look: 'artists', items: readItems(items) };
  const look = id === 'charts' ? 'chart' : id === 'for_you' ? 'rows' : 'cards';
  return { look, items: readItems(items) };
}

/** The shelves of an answer; what isn't one is left out. */
export const readShelves = (list: unknown): FeedShelf[] =>
  records(list).map((shelf) => ({ ...(shelf as unknown as FeedShelf), content: readContent(shelf) }));

/** A track goes by its copy in the library, or by the name that its stream has. */
export const nameOfTrack = ({ in_library, library_name, artist, title }: FeedTrack): TrackName =>
  (in_library && library_name) || streamName(artist, title);

/** The track in a list that instant play plays. */
export function entryOf(track: FeedTrack): InstantPlayEntry {
  const { in_library, library_name, artist, title, cover = '' } = track;
  return in_library && library_name ? { name: library_name } : { artist, title, cover };
}

/** How the server tells songs apart, and by default finds them. */
export const textOfTrack = ({ artist, title }: Pick<FeedTrack, 'artist' | 'title'>) => `${artist} - ${title}`;

export const downloadQueryOf = (track: FeedTrack) => track.download_query || textOfTrack(track);
