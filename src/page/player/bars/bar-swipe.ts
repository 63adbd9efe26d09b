/** A swipe across the narrow layout's now-playing bar goes to the next or the previous song. */

import { page } from '../../core/page';
import { byId } from '../../ui/markup/elements';
import { playPrevInQueue } from '../playback/transport';

const LEAST_SWIPE = 55;
/** How much longer than high a swipe is. */
const LEAST_SLOPE = 1.5;

export function startBarSwipe(): void {
  const bar = byId('nowplaying');
  let start: Touch | undefined;
  bar.addEventListener(
    'touchstart',
    ({ target, touches }) => {
      const isControl = target instanceof Element && target.closest('.np-seek, .play-btn, .icon-btn');
      start = isControl ? undefined : touches[0];
    },
    { passive: true },
  );
  bar.addEventListener(
    'touchend',
    ({ changedTouches: [end] }) => {
      if (!start || !end) return;
      const right = end.clientX - start.clientX;
      const down = end.clientY - start.clientY;
      start = undefined;
      if (Math.abs(right) <= LEAST_SWIPE || Math.abs(right) <= LEAST_SLOPE * Math.abs(down)) return;
      void (right < 0 ? page.playNextInQueue() : playPrevInQueue());
    },
    { passive: true },
  );
}
