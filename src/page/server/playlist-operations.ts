/** Playlists; none of these operations fails. */
import type { TrackName } from '../../shared/records';
import { requestQuietly, route } from '../core/request';
import { CHANGE_TIME, LONG_CHANGE_TIME } from './changes';
import { withList } from './replies';

export interface PlaylistRecord {
  name: string;
  count: number;
  /** Published as a community station. */
  is_public: boolean;
}

const change = (action: string, json: object, timeLimit = CHANGE_TIME) =>
  requestQuietly(`/api/playlists/${action}`, { json, timeLimit });

export const playlistOperations = {
  getPlaylists: () =>
    withList(requestQuietly<{ playlists: PlaylistRecord[] }>('/api/playlists'), 'playlists', {
      name: 'string',
    }),
  getPlaylistTracks: (name: string) =>
    withList(
      requestQuietly<{ tracks: TrackName[] }>(route`/api/playlists/tracks?name=${name}`),
      'tracks',
      'string',
    ),
  createPlaylist: (name: string) => change('create', { name }),
  deletePlaylist: (name: string) => change('delete', { name }),
  addToPlaylist: (name: string, track: TrackName) => change('add_track', { name, track }),
  removeFromPlaylist: (name: string, track: TrackName) => change('remove_track', { name, track }),
  /** Gives the playlist these tracks in this order. */
  setPlaylistTracks: (name: string, tracks: readonly TrackName[]) =>
    change('set_tracks', { name, tracks }, LONG_CHANGE_TIME),
  addTracksToPlaylistBulk: (name: string, tracks: readonly TrackName[]) =>
    change('add_tracks_bulk', { name, tracks }, LONG_CHANGE_TIME),
  publishPlaylist: (name: string, isPublic: boolean) => change('publish', { name, public: isPublic }),
};
