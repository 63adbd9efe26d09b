/** Holds pictures back for lamps that are to follow later. */

/** The longest that pictures wait, at 40 a second. */
const MOST_WAITING = 400;

interface DelayLine<Picture> {
  /** Takes a picture, and answers the one whose time has come; the first one stays until then. Times are seconds. */
  next(picture: Picture, now: number, delay: number): Picture;
  clear(): void;
}

export function createDelayLine<Picture>(): DelayLine<Picture> {
  let waiting: { at: number; picture: Picture }[] = [];
  return {
    next(picture, now, delay) {
      waiting.push({ at: now, picture });
      const next = waiting.findLastIndex(({ at }) => at <= now - delay);
      waiting = waiting.slice(Math.max(next, waiting.length - MOST_WAITING, 0));
      return waiting[0]?.picture ?? picture;
    },
    clear() {
      waiting = [];
    },
  };
}
