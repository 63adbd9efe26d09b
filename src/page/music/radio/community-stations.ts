/** The published playlists of all users: each is a station that plays its owner's songs, one after the other. */
import type { TrackName } from '../../../shared/records';
import { stripExt } from '../../../shared/track-name';
import { API, page } from '../../core/page';
import { API_BASE, route } from '../../core/request';
import { authToken } from '../../core/session';
import { t, tf } from '../../core/text';
import { awaitMusic } from '../../player/playback/transport';
import type { CommunityStationRecord } from '../../server/radio-operations';
import { playlistTitle } from '../library/likes';
import { recordRecentRadio } from './heard-stations';
import { currentProgramme, type Programme, play } from './radio-player';

/** So many songs in a row that can't be played say enough about the station, or about the server. */
const MOST_BAD_TRACKS = 3;

/** The station that was started last. */
let owner = 0;
let stationName = '';
let tracks: readonly TrackName[] = [];
let programme: Programme | undefined;
let badTracks = 0;

export const isCommunityStation = (station: CommunityStationRecord) =>
  station.owner_id === owner && station.name === stationName && currentProgramme() === programme;

const addressOf = (kind: 'stream' | 'art', track: TrackName) =>
  `${API_BASE}/api/radio/community/${kind}${route`/${owner}/${track}?token=${authToken()}`}`;

function playTrack(index: number): void {
  const track = tracks[index];
  if (track === undefined) return;
  const name = stripExt(track);
  const skip = (step: number) => playTrack(index + step);
  programme = {
    name,
    address: addressOf('stream', track),
    cover: addressOf('art', track),
    track: {
      skip(step) {
        badTracks = 0;
        skip(step);
      },
      onEnd() {
        badTracks = 0;
        skip(1);
      },
      onLost() {
        page.showToast(tf('„{0}“ lässt sich nicht abspielen', name));
        badTracks++;
        if (badTracks < MOST_BAD_TRACKS) skip(1);
      },
    },
  };
  play(programme);
}

/** Plays a published playlist. */
export async function playCommunityStation(ownerId: number, name: string): Promise<void> {
  const isWanted = awaitMusic();
  const { ok, tracks: found, error } = await API.radioCommunityTracks(ownerId, name);
  if (!isWanted()) return;
  if (!ok || found.length === 0) {
    page.showToast(error ?? t('Sender ist leer oder nicht mehr öffentlich'));
    return;
  }
  owner = ownerId;
  stationName = name;
  badTracks = 0;
  tracks = found;
  playTrack(0);
  recordRecentRadio({ name, isCommunity: true, ownerId, artUrl: null });
  page.showToast(tf('Sender "{0}" gestartet', playlistTitle(name)));
}
