/** Shows and hides the overlay with the music, and how far the song is. */
import { formatTime } from '../page/core/text';
import { byId } from '../page/ui/markup/elements';
import { redrawText } from '../page/ui/markup/redraw';
import { demoTime } from './demo-song';
import { restyle, w } from './overlay-parts';
import { isVizAlone, overlay } from './overlay-state';
import { times } from './song-change';

/** In milliseconds: how long a pause shows, and how often the preview shows a pop-up. */
const PAUSE_SHOWN = 2500;
const DEMO_CYCLE = 12_000;

const fill = byId('fill');
const elapsed = byId('tc');
const total = byId('tt');

function isDue(now: number): boolean {
  const { shown, isDemo } = overlay;
  const { autoHide, popup } = overlay.design.anim;
  if (!shown?.title) return false;
  const isPausedLong = !shown.playing && times.pausedSince > 0 && now - times.pausedSince > PAUSE_SHOWN;
  if (autoHide && isPausedLong) return false;
  return popup <= 0 || now < times.shownUntil || (isDemo && demoTime() % DEMO_CYCLE < popup * 1000);
}

function showProgress(now: number): void {
  const { shown, receivedAt } = overlay;
  const { live, loading, duration_ms: duration = 0, position_ms: reached = 0 } = shown ?? {};
  // The radio has no end to count towards. A song's is known with its first sound, and the card keeps its size until then.
  const isEndless = live || (duration <= 0 && !loading);
  w.classList.toggle('endless', isEndless);
  if (isEndless) return;
  const since = shown?.playing && !loading ? now - receivedAt : 0;
  const position = Math.min(duration, reached + since);
  restyle(fill, { width: `${((position / (duration || 1)) * 100).toFixed(2)}%` });
  redrawText(elapsed, formatTime(position));
  redrawText(total, formatTime(duration));
}

export function followPlayback(now: number): void {
  const isShown = isDue(now);
  overlay.isVisible = isShown && !isVizAlone();
  w.classList.toggle('hidden', !isShown);
  showProgress(now);
}
