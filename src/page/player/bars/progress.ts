/** Shows on a player's bar how far the music is. */
import { formatTime } from '../../core/text';
import { byId } from '../../ui/markup/elements';
import { redrawText } from '../../ui/markup/redraw';
import type { PlayingState } from '../playback/sources';

/** The length of what is still loading isn't known yet, and no song lasts 0:00. */
export const lengthText = (milliseconds: number, loading = false) =>
  loading && !milliseconds ? '–:––' : formatTime(milliseconds);

/** `seek` is the id of the seek bar; the ids of the times beside it follow, if it has any. */
export function drawProgress(now: PlayingState, seek: string, position?: string, total?: string): void {
  const { current, live = false, loading, position_ms, duration_ms } = now;
  const share = live ? 1 : current && duration_ms ? position_ms / duration_ms : 0;
  byId(seek).classList.toggle('live-seek', live);
  byId(`${seek}Fill`).style.width = `${share * 100}%`;
  if (position) redrawText(byId(position), live ? '' : formatTime(current ? position_ms : 0));
  if (total) redrawText(byId(total), live ? 'LIVE' : lengthText(current ? duration_ms : 0, loading));
}
