/** What the server tells of an album. */
import { API } from '../../core/page';
import { type Reply, requestQuietly, route } from '../../core/request';
import type { KnownAlbum } from '../../facades/music';
import type { DiscoverAlbumReply, DiscoverTrackRecord } from '../../server/discovery-operations';

export interface AlbumTrackRecord {
  title: string;
  /** Empty for the album's artist. */
  artist?: string;
  explicit?: boolean;
  duration_s?: number;
}

export interface OtherAlbumRecord extends KnownAlbum {
  id: string | number;
  year?: string | number;
  type?: string;
}

/** Any field may be missing, above all while only a card or an older server has told of the album. */
export interface AlbumRecord extends KnownAlbum {
  id: string | number;
  artist_picture?: string;
  /** "album", "single", "ep" or "compile". */
  type?: string;
  /** Year, month and day with hyphens. */
  release_date?: string;
  explicit?: boolean;
  track_count?: number;
  duration_s?: number;
  genres?: string[];
  label?: string;
  /** Missing until the album itself has come. */
  tracks?: readonly AlbumTrackRecord[];
  /** Other albums of the artist. */
  more?: readonly OtherAlbumRecord[];
}

const entriesOf = <Entry>(list: readonly Entry[] | undefined): Entry[] =>
  Array.isArray(list) ? list.filter((entry) => entry instanceof Object) : [];

/** A length comes as a number only from newer servers. */
const trackOf = ({ duration, ...track }: DiscoverTrackRecord): AlbumTrackRecord => ({
  ...track,
  ...(typeof duration === 'number' && { duration_s: duration }),
});

async function askOlderRoute(id: string | number): Promise<Reply<AlbumRecord>> {
  const reply: Reply<DiscoverAlbumReply> = await API.discoverAlbum(id).catch(() => ({ ok: false }));
  return { ...reply, tracks: entriesOf(reply.tracks).map(trackOf) };
}

/** Undefined when no server can tell. */
export async function askAlbum(id: string | number): Promise<AlbumRecord | undefined> {
  const newer = await requestQuietly<AlbumRecord>(route`/api/album/${id}`);
  const reply = newer.ok ? newer : await askOlderRoute(id);
  if (!reply.ok) return undefined;
  const tracks = entriesOf(reply.tracks).filter(({ title }) => title);
  return { ...reply, id, tracks, more: entriesOf(reply.more) };
}
