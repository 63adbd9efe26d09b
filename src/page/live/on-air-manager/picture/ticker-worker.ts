/** Ticks evenly, also while browsers slow the timers of a page down that nobody sees. */

/**
 * The page answers each tick with the milliseconds from one to the next. So one that is busy finds a single tick waiting
 * afterwards.
 */
let tickedAt = performance.now();

addEventListener('message', ({ data: pace }: MessageEvent<number>) => {
  setTimeout(
    () => {
      tickedAt = performance.now();
      postMessage(tickedAt);
    },
    tickedAt + pace - performance.now(),
  );
});
