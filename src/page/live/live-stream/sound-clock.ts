/** Ties the sound's clock to that of the pictures: both count microseconds, but from moments of their own. */

const FIRST_TIME = 1e6;
const WINDOW = 2e6;
/** Viewers don't notice less between lips and voice, and every step is heard. */
const NOTICEABLE = 60_000;

/**
 * Told how late a piece of sound came, and when, it answers what the sound's time has to be shifted by. The piece that
 * waited least says it best; later ones only count when the clocks have drifted apart. What waited for a busy worker
 * comes all at once, so that a window never ends before there was time for newer ones.
 */
export function createSoundClock(): (lag: number, now: number) => number {
  let offset = Number.POSITIVE_INFINITY;
  let least = Number.POSITIVE_INFINITY;
  let begunAt: number | undefined;
  let windowAt = 0;
  return (lag, now) => {
    begunAt ??= now;
    if (now - begunAt < FIRST_TIME) {
      offset = Math.min(offset, lag);
      least = lag;
      windowAt = now;
      return offset;
    }
    least = Math.min(least, lag);
    if (now - windowAt >= WINDOW) {
      if (Math.abs(least - offset) > NOTICEABLE) offset = least;
      least = lag;
      windowAt = now;
    }
    return offset;
  };
}
