/** Work for each frame that the fullscreen player shows; while it is closed or the window hidden, nothing runs. */

import { isSeen, onSeenChange } from '../../core/seen';
import { byId } from '../../ui/markup/elements';

export const fullscreenShows = () => document.getElementById('fsPlayer')?.classList.contains('show') ?? false;

/** `draw` gets the frame's time in milliseconds, `onClosed` is called once after the last frame. */
export function onFullscreenFrames(draw: (now: number) => void, onClosed: () => void = () => {}): void {
  let running = false;
  function frame(now: number): void {
    running = fullscreenShows() && isSeen();
    if (!running) {
      onClosed();
      return;
    }
    requestAnimationFrame(frame);
    // The light studio covers it, and needs the time itself.
    if (!document.body.classList.contains('li-open')) draw(now);
  }
  function start(): void {
    if (running || !fullscreenShows()) return;
    running = true;
    requestAnimationFrame(frame);
  }
  byId('fsPlayer').addEventListener('shown', start);
  onSeenChange(start);
}
