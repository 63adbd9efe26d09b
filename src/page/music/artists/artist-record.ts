/** What the server tells of an artist, and what the page remembers of it. */
import type { TrackName } from '../../../shared/records';
import { isNoNews, lacksRoute, type Reply, route, serverModule } from '../../core/request';
import { perUser } from '../../core/session';
import { t } from '../../core/text';
import { state as feed } from '../for-you/feed';
import { type FeedAlbum, type FeedArtist, type FeedTrack, readItems } from '../for-you/feed-records';

export interface ArtistReply {
  artist: { name: string; picture?: string; fans?: number };
  /** The newest first. */
  albums: FeedAlbum[];
  top: FeedTrack[];
  listeners_also: FeedArtist[];
  related: FeedArtist[];
  /** The user's own tracks of the artist. */
  in_library: TrackName[];
}

/** Whom a page is about; the id counts where there is one. */
export interface ArtistKey {
  name: string;
  id?: string | number | undefined;
  picture?: string | undefined;
}

/** By id or name. It tells what the user owns, so nobody else may see it. */
const replies = perUser(() => new Map<string, ArtistReply>());

const keyOf = ({ name, id }: ArtistKey) => (id ? `#${id}` : name.toLowerCase());

export const knownArtist = (artist: ArtistKey): ArtistReply | undefined => replies().get(keyOf(artist));

const complete = ({ name, picture }: ArtistKey, reply: Reply<ArtistReply>): ArtistReply => ({
  artist: { name, ...(picture && { picture }), ...reply.artist },
  albums: readItems(reply.albums),
  top: readItems(reply.top),
  listeners_also: readItems(reply.listeners_also),
  related: readItems(reply.related),
  in_library: [reply.in_library].flat().filter((name) => typeof name === 'string'),
});

const ask = serverModule('kavoron_foryou');

/** Why there is no page. */
function problemOf(reply: Reply): string {
  if (isNoNews(reply)) return reply.error ?? t('Server nicht erreichbar');
  // A server that has the feed knows the route, so what is missing is the artist.
  return feed.available === false || (lacksRoute(reply) && !feed.available)
    ? t('„Für dich“ ist auf dem Server noch nicht eingebaut.')
    : t('Künstler nicht gefunden.');
}

export async function askArtist(artist: ArtistKey): Promise<ArtistReply | string> {
  const mine = replies();
  const { name, id } = artist;
  const path = id ? route`/api/foryou/artist?id=${id}` : route`/api/foryou/artist?name=${name}`;
  const reply = await ask<ArtistReply>(path);
  if (!reply.ok) return problemOf(reply);
  const page = complete(artist, reply);
  mine.set(keyOf(artist), page);
  return page;
}
