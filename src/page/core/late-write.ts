/** Stores records that change many times in a row, such as while a slider moves: only the last state is written. */
import { writeJson } from './storage';

const DELAY = 300;

export interface LateWrite {
  soon(value: object): void;
  /** Writes what still waits, for a page that is about to go. */
  now(): void;
}

export function createLateWrite(key: string): LateWrite {
  let timer: ReturnType<typeof setTimeout> | undefined;
  let waiting: object | undefined;
  const now = () => {
    clearTimeout(timer);
    if (waiting) writeJson(key, waiting);
    waiting = undefined;
  };
  return {
    soon(value) {
      clearTimeout(timer);
      waiting = value;
      timer = setTimeout(now, DELAY);
    },
    now,
  };
}
