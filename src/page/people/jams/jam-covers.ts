/** The covers of a jam's tracks. Each is asked for once, also when there is none. */
import { requestBytes, route } from '../../core/request';
import type { JamTrack } from '../../server/jam';
import { jamState } from './jam-state';

/** Addresses by the tracks' ids, which each jam counts for itself; null for a track without a cover. */
const jamArtCache = new Map<string, string | null>();

const keyOf = ({ id }: JamTrack) => `${jamState.code} ${id}`;

/** Empty while the cover is on its way, and when there is none. */
export const jamCover = (track: JamTrack) => jamArtCache.get(keyOf(track)) ?? '';

/** Calls back when a cover has come. */
export async function loadJamCover(track: JamTrack, onLoaded: () => void): Promise<void> {
  const key = keyOf(track);
  if (jamArtCache.has(key)) return;
  jamArtCache.set(key, null);
  try {
    const path = route`/api/jam/art?code=${jamState.code}&track_id=${track.id}`;
    const picture = await requestBytes(path);
    jamArtCache.set(key, URL.createObjectURL(picture));
    onLoaded();
  } catch {
    // Its place keeps the icon.
  }
}
