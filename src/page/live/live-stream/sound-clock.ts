/** Ties the sound's clock to that of the pictures: both count microseconds, but from moments of their own. */

const FIRST_PIECES = 100;
const WINDOW = 200;
/** In microseconds. Viewers don't notice less between lips and voice, and every step is heard. */
const NOTICEABLE = 60_000;

/**
 * Told how late each piece of sound came, it answers what its time has to be shifted by. The piece that waited least
 * says it best; later ones only count when the clocks have drifted apart.
 */
export function createSoundClock(): (lag: number) => number {
  let pieces = 0;
  let offset = Number.POSITIVE_INFINITY;
  let least = Number.POSITIVE_INFINITY;
  return (lag) => {
    pieces++;
    if (pieces <= FIRST_PIECES) {
      offset = Math.min(offset, lag);
      return offset;
    }
    least = Math.min(least, lag);
    if (pieces % WINDOW === 0) {
      if (Math.abs(least - offset) > NOTICEABLE) offset = least;
      least = Number.POSITIVE_INFINITY;
    }
    return offset;
  };
}
