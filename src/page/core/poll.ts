/** Work that repeats: a run never overlaps the one before, and it can slow down while nobody looks. */
import { isSeen, onSeenChange } from './seen';

export interface Poll {
  /** Runs at once, and then goes on at its pace. */
  now(): void;
  stop(): void;
  /** Goes on after a stop; its next run is one interval away. */
  resume(): void;
}

/** Milliseconds from the start of one run to the start of the next; a function is asked after each run. */
type Pace = number | (() => number);

export interface PollPace {
  every: Pace;
  /** The pace while the window is hidden; 'pause' waits until it shows again. Without it the pace stays. */
  hidden?: Pace | 'pause';
}

/** Starts with a first run at once. A run that fails is the work's own business; the poll goes on. */
export function startPoll(work: () => unknown, { every, hidden = every }: PollPace): Poll {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let running = false;
  let again = false;
  let stopped = false;

  function schedule(startedAt: number): void {
    const pace = isSeen() ? every : hidden;
    clearTimeout(timer);
    if (stopped || pace === 'pause') return;
    const wait = typeof pace === 'function' ? pace() : pace;
    timer = setTimeout(run, Math.max(0, startedAt + wait - performance.now()));
  }

  async function run(): Promise<void> {
    clearTimeout(timer);
    if (stopped) return;
    if (running) {
      again = true;
      return;
    }
    running = true;
    const startedAt = performance.now();
    try {
      await work();
    } catch (failure) {
      console.warn('[Kavoron]', failure);
    }
    running = false;
    if (again) {
      again = false;
      void run();
    } else schedule(startedAt);
  }

  let leave = () => {};
  function watch(): void {
    leave();
    if (hidden !== every) leave = onSeenChange(() => isSeen() && void run());
  }
  watch();
  void run();

  return {
    now: () => void run(),
    stop() {
      stopped = true;
      clearTimeout(timer);
      leave();
    },
    resume() {
      stopped = false;
      watch();
      schedule(performance.now());
    },
  };
}
