/** Addresses for elements that can't send headers: they carry the sign-in token themselves. */
import type { TrackName } from '../../shared/records';
import { state } from './page';
import { API_BASE, route } from './request';
import { authToken } from './session';

/** A track's sound: from the audio cache in the desktop program, from the server elsewhere. */
export function trackAddress(name: TrackName): string {
  const track = route`${name}?token=${authToken()}`;
  return window.DesktopBridge?.mediaCache
    ? `kavoron-media://track/${state.currentAuthUser?.id ?? 0}/${track}`
    : `${API_BASE}/api/library/file/${track}`;
}

/** A track's cover; `size` is the edge length in pixels of a smaller picture. */
export function coverAddress(name: TrackName, size?: number): string {
  const smaller = size ? `s=${size}&` : '';
  return `${API_BASE}${route`/api/library/art/${name}`}?${smaller}${route`token=${authToken()}`}`;
}

/** Covers of which the server makes pictures in any size: a friend's come as they are. */
const SCALABLE = /\/api\/(?!listen\/)\w+\/art\//;

/** The same cover as a smaller picture. One that comes from elsewhere stays as it is. */
export function smallerCover(address: string, size: number): string {
  const [path = '', query = ''] = address.split(/\?(.*)/s);
  if (!SCALABLE.test(path)) return address;
  const rest = query.replace(/^s=\d*&?/, '');
  return `${path}?s=${size}${rest && `&${rest}`}`;
}

/** While listening along, the track that plays lies in the friend's library. */
export function friendsCover(name: TrackName): string | undefined {
  const { listenAlongState: along, currentTrackName } = state;
  if (!along?.active || (name !== along.lastTrack && name !== currentTrackName)) return undefined;
  return `${API_BASE}${route`/api/listen/art/${along.userId ?? 0}/${name}?token=${authToken()}`}`;
}
