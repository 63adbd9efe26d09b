/** Lets the cover of the song that plays, or played last, shine through behind the home view. */
import type { TrackName } from '../../../shared/records';
import { state } from '../../core/page';
import { changeCover } from '../../player/playback/current-cover';
import { byId } from '../../ui/markup/elements';
import { setBackground } from '../../ui/markup/markup';

let wanted: TrackName = '';

/** `last` is the song that shines while none plays. */
export function showHomeGlow(last = wanted): void {
  const name = state.currentTrackName ?? last;
  if (name === wanted) return;
  wanted = name;
  void changeCover(
    name,
    () => name === wanted,
    (art) => setBackground(byId('homeGlow'), art),
  );
}
