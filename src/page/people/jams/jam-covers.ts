/** The covers of a jam's tracks. Each is asked for once, also when there is none. */
import { state } from '../../core/page';
import { requestBytes, route } from '../../core/request';
import { tellPlayingChange } from '../../player/playback/what-plays';
import type { JamTrack } from '../../server/jam-operations';
import { currentJamTrack, jamState } from './jam-state';

/** Addresses by the tracks' ids, which each jam counts for itself; null for a track without a cover. */
const jamArtCache = new Map<string, string | null>();

const keyOf = ({ id }: JamTrack) => `${jamState.code} ${id}`;

/** Empty while the cover is on its way, and when there is none. */
export const jamCover = (track: JamTrack) => jamArtCache.get(keyOf(track)) ?? '';

/** Everybody who shows the song hears of it when its cover has come. */
export async function loadJamCover(track: JamTrack): Promise<void> {
  const key = keyOf(track);
  if (jamArtCache.has(key)) return;
  jamArtCache.set(key, null);
  try {
    const path = route`/api/jam/art?code=${jamState.code}&track_id=${track.id}`;
    const picture = await requestBytes(path);
    jamArtCache.set(key, URL.createObjectURL(picture));
    // The player's bars know covers by the tracks' names, and have drawn this one without.
    if (currentJamTrack()?.id === track.id) state.npArtTrack = state.fsArtTrack = null;
    tellPlayingChange();
  } catch {
    // Its place keeps the icon.
  }
}
