/** What the server tells of uploaded songs and of the albums made from them. */
import type { UploadRecord } from '../../facades/music';

export type AlbumKind = 'album' | 'ep' | 'single';

/** What a song or an album must have in a list. */
export const UPLOAD = { id: 'string', title: 'string', artist: 'string' } as const;

export interface UploadAlbumRecord {
  id: string;
  title: string;
  artist: string;
  /** May be empty. */
  year: number | string;
  kind: AlbumKind;
  genre: string;
  description: string;
  /** Whether it has a cover, and a number that changes with it. */
  cover: boolean;
  v?: number;
  /** The number of songs. */
  count: number;
  /** In seconds. */
  duration: number;
  /** Of all its songs; only the user's own albums tell them. */
  plays?: number;
  likes?: number;
  mine: boolean;
  /** Whether the user has saved all of it. */
  in_library: boolean;
  uploader: { id: number; name: string };
  /** In the album's order. */
  track_ids: string[];
  /** The songs themselves, when a single album was asked for. */
  tracks?: UploadRecord[];
}

export interface UploadFeed {
  items: UploadRecord[];
  /** How many songs there are, by how many artists. */
  total: number;
  artists: number;
}

export interface OwnUploads {
  items: UploadRecord[];
  /** Bytes. */
  used: number;
  quota: number;
  /** The user may not upload. */
  blocked: boolean;
}
