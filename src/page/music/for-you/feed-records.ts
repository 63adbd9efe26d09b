/** What the server suggests, in the feed and on an artist's page. */
import type { TrackName } from '../../../shared/records';
import { streamName } from '../../../shared/track-name';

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

/** A track goes by its copy in the library, or by the name that its stream has. */
export const nameOfTrack = ({ in_library, library_name, artist, title }: FeedTrack): TrackName =>
  (in_library && library_name) || streamName(artist, title);
