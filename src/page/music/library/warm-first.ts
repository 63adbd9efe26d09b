/** Has the first songs of a drawn list prepared, so that a click on one of them starts at once. */
import type { TrackName } from '../../../shared/records';

const COUNT = 16;
/** While somebody types into a filter, only the last list counts. */
const REST = 300;

/** Returns what to call with the tracks of one list wherever others are drawn. */
export function createWarming(): (tracks: readonly TrackName[]) => void {
  let resting: ReturnType<typeof setTimeout> | undefined;
  return (tracks) => {
    clearTimeout(resting);
    resting = setTimeout(() => window.KavoronSofort?.warm(tracks.slice(0, COUNT)), REST);
  };
}
