/** Has the first songs of a drawn list prepared, so that a click on one of them starts at once. */
import type { TrackName } from '../../../shared/records';

const COUNT = 16;
/** While somebody types into the filter, only the last list counts. */
const REST = 300;
let resting: ReturnType<typeof setTimeout> | undefined;

/** Call it wherever the drawn tracks change. */
export function warmFirst(tracks: readonly TrackName[]): void {
  clearTimeout(resting);
  resting = setTimeout(() => window.KavoronSofort?.warm(tracks.slice(0, COUNT)), REST);
}
