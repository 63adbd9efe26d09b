/** Work for each frame that the fullscreen player shows; while it is closed or the window hidden, nothing runs. */

import { isSeen, onSeenChange } from '../../core/seen';
import { byId } from '../../ui/markup/elements';

export const fullscreenShows = () => document.getElementById('fsPlayer')?.classList.contains('show') ?? false;

/**
 * Milliseconds from one frame of a drawing to its next. Each costs the computer a whole window, and even an empty one the
 * page: what is soft by itself needs no more than every other, and what rests only a look now and then.
 */
export const pace = { smooth: 0, soft: 30, resting: 250 } as const;
type Pace = (typeof pace)[keyof typeof pace];

/** Milliseconds in which all that a beat sets off has faded. */
const FADING = 2000;

/** For a drawing that moves with the music: says its pace, told at each frame whether anything in it moves. */
export function createRest(): (moves: boolean, now: number) => Pace {
  let movedAt = 0;
  return (moves, now) => {
    if (moves) movedAt = now;
    return now - movedAt > FADING ? pace.resting : pace.smooth;
  };
}

/**
 * `draw` gets the frame's time in milliseconds, and answers how soon it wants the next; `onClosed` is called once after the
 * last frame.
 */
export function onFullscreenFrames(draw: (now: number) => Pace, onClosed: () => void = () => {}): void {
  let running = false;
  function frame(now: number): void {
    running = fullscreenShows() && isSeen();
    if (!running) {
      onClosed();
      return;
    }
    let wait: Pace = pace.resting;
    try {
      // The light studio covers it, and needs the time itself.
      if (!document.body.classList.contains('li-open')) wait = draw(now);
    } finally {
      if (wait === pace.smooth) requestAnimationFrame(frame);
      else setTimeout(() => requestAnimationFrame(frame), wait);
    }
  }
  function start(): void {
    if (running || !fullscreenShows()) return;
    running = true;
    requestAnimationFrame(frame);
  }
  byId('fsPlayer').addEventListener('shown', start);
  onSeenChange(start);
  // The player may show already.
  start();
}
