/** How long somebody has really watched a recording: jumps and pauses don't count. */

/** Seconds: between two looks at the clock no more can pass than this. */
const LONGEST_STEP = 2;
const LEAST_REPORTED = 5;

interface WatchTime {
  /** Call it whenever the position changes, in seconds. */
  moveTo(position: number, isPlaying: boolean): void;
  /** Whole seconds since the last report; 0 while there are too few for one. */
  take(): number;
}

export function createWatchTime(): WatchTime {
  let [last, seconds] = [0, 0];
  return {
    moveTo(position, isPlaying) {
      const step = position - last;
      if (isPlaying && last > 0 && step > 0 && step < LONGEST_STEP) seconds += step;
      last = position;
    },
    take() {
      if (seconds < LEAST_REPORTED) return 0;
      const whole = Math.round(seconds);
      seconds = 0;
      return whole;
    },
  };
}
