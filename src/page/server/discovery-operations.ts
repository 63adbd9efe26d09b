/** What the user listened to, and songs and albums to discover. */
import type { TrackName } from '../../shared/records';
import { page } from '../core/page';
import { requestQuietly, route } from '../core/request';
import { withList } from './replies';

export interface RecommendedVideo {
  /** Often "Artist - Title". */
  title: string;
  url: string;
  artist?: string;
}

export interface ListeningReview {
  has_data: boolean;
  total_minutes: number;
  total_plays: number;
  /** Unix seconds from which plays are counted. */
  since: number;
  top_artists: { artist: string; plays: number }[];
  top_tracks: { track_name: TrackName; plays: number }[];
}

export interface DiscoverTrackRecord {
  title: string;
  artist: string;
  album?: string;
  cover?: string;
  /** Seconds, or a ready text such as "3:07". */
  duration?: number | string;
  /** Finds the song when it is downloaded or streamed. */
  download_query: string;
  /** The song's id at Deezer, under one of these names. */
  id?: string | number;
  deezer_id?: string | number;
  track_id?: string | number;
  /** The address of 30 seconds, which expires. */
  preview?: string;
  preview_url?: string;
}

export interface DiscoverAlbumRecord {
  id: string | number;
  title: string;
  artist: string;
  cover: string;
  year: string | number;
}

export interface DiscoverAlbumReply {
  title: string;
  artist: string;
  cover: string;
  track_count: number;
  deezer_url: string;
  tracks: DiscoverTrackRecord[];
}

const videos = (path: string) =>
  withList(page.request<{ tracks: RecommendedVideo[] }>(path), 'tracks', { title: 'string', url: 'string' });
const tracks = (path: string) => withList(page.request<{ tracks: TrackName[] }>(path), 'tracks', 'string');

export const discoveryOperations = {
  recommendations: () => videos('/api/recommendations'),
  newReleases: () => videos('/api/new_releases'),
  playsRecent: () => tracks('/api/plays/recent'),
  playsTop: () => tracks('/api/plays/top'),
  playsWrapped: () => page.request<ListeningReview>('/api/plays/wrapped'),
  playsClear: () => page.request('/api/plays/clear', { method: 'POST' }),

  discoverSearch: (text: string) =>
    withList(
      page.request<{ results: DiscoverTrackRecord[] }>(route`/api/discover/search?q=${text}`),
      'results',
      { title: 'string', artist: 'string' },
    ),
  discoverAlbums: (text: string) =>
    withList(
      page.request<{ albums: DiscoverAlbumRecord[] }>(route`/api/discover/albums?q=${text}`),
      'albums',
      { title: 'string', artist: 'string' },
    ),
  discoverAlbum: (id: string | number) => page.request<DiscoverAlbumReply>(route`/api/discover/album/${id}`),
};

/** The Android app reports its plays itself, so the operation is missing there. */
export const playReport = {
  reportPlay: (track_name: TrackName, positionMs = 0, durationMs = 0) =>
    requestQuietly('/api/plays/report', {
      json: { track_name, position_ms: Math.round(positionMs), duration_ms: Math.round(durationMs) },
    }),
};
