/** Internet radio, community stations and song identification; none of these operations fails. */
import type { TrackName } from '../../shared/records';
import { requestQuietly, route } from '../core/request';
import { withList } from './replies';

export interface StationRecord {
  station_uuid: string;
  name: string;
  /** The stream's address. */
  url: string;
  favicon: string;
  country: string;
  tags: string;
}

export interface CommunityStationRecord {
  owner_id: number;
  owner_name: string;
  /** The published playlist's name. */
  name: string;
  count: number;
}

const stationsAt = (path: string) =>
  withList(requestQuietly<{ stations: StationRecord[] }>(`/api/radio/${path}`), 'stations', {
    station_uuid: 'string',
    name: 'string',
    url: 'string',
  });
const change = (action: string, json: object) => requestQuietly(`/api/radio/${action}`, { json });

export const radioOperations = {
  radioSearch: (text: string, federalState: string) =>
    stationsAt(
      `search?${[text && route`q=${text}`, federalState && route`state=${federalState}`].filter(Boolean).join('&')}`,
    ),
  radioTop: () => stationsAt('top'),
  radioFavorites: () => stationsAt('favorites'),
  radioFavoriteAdd: (station: StationRecord) => change('favorites/add', station),
  radioFavoriteRemove: (station_uuid: string) => change('favorites/remove', { station_uuid }),

  radioCommunity: () =>
    withList(requestQuietly<{ stations: CommunityStationRecord[] }>('/api/radio/community'), 'stations', {
      owner_id: 'number',
      name: 'string',
    }),
  radioCommunityTracks: (ownerId: number, name: string) =>
    withList(
      requestQuietly<{ tracks: TrackName[] }>(
        route`/api/radio/community/tracks?owner_id=${ownerId}&name=${name}`,
      ),
      'tracks',
      'string',
    ),

  /** Fills the library with songs similar to the track. */
  radioAutoDownload: (seed: TrackName, format: string, bitrate: string) =>
    change('auto_download', { seed, format, bitrate }),
  radioIdentify: (sound: { stream_url: string } | { track_name: TrackName }) =>
    requestQuietly<{ artist: string; title: string }>(
      '/api/radio/identify',
      { json: sound },
      'Netzwerkfehler',
    ),
};
