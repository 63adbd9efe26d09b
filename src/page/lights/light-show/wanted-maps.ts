/** Has songs mapped that the lights are to follow: the one that plays, and soon the next one. */
import type { TrackName } from '../../../shared/records';
import { trackAddress } from '../../core/addresses';
import { state } from '../../core/page';
import { mapSong, songMapOf } from '../../dj/song-map/song-map';
import { emit } from './light-events';

/** The song that plays comes first, in milliseconds. */
const NEXT_AFTER = 4000;
const AGAIN_AFTER = 300;

/** Each is asked for once as long as it plays: the work on a song that was left has ended without a map. */
const asked = new Set<TrackName>();

/** The song that plays, whose next one is seen to. */
let followed: TrackName | undefined;

async function map(track: TrackName): Promise<boolean> {
  if (asked.has(track)) return false;
  asked.add(track);
  const map = await mapSong(track, trackAddress(track));
  if (!map && track !== followed) asked.delete(track);
  return Boolean(map);
}

function mapNext(): void {
  const next = state.currentQueue[state.currentIndex + 1];
  if (next) void map(next);
}

/** May be called again and again. */
export function askForMap(track: TrackName): void {
  if (track !== followed) {
    if (followed) asked.delete(followed);
    followed = track;
    setTimeout(mapNext, NEXT_AFTER);
  }
  if (asked.has(track) || songMapOf(track)) return;
  void map(track).then((isMapped) => isMapped && emit('songmap', track));
}

/** Has a song mapped anew, once its old map is forgotten. */
export function reanalyze(track: TrackName): void {
  asked.delete(track);
  setTimeout(() => askForMap(track), AGAIN_AFTER);
}
