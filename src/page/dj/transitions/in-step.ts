/**
 * Lays one playing element exactly beside another. A seek lands some 20 ms off and tears a hole into the sound; an
 * element that runs a little faster or slower for a moment arrives where it should, and is heard without a gap.
 */

/** In seconds. */
import { wait } from '../../../shared/wait';

const FAR = 0.1;
/** What a short way takes: the more exactly it is to end, the less may a late timer matter. */
const SHORT_WAY = 0.2;
/** No element plays more slowly. */
export const SLOWEST = 0.0625;
/** Rates nearer to 1 than this are played without stretching the sound. */
export const LEAST_STRETCH = 0.0012;
/** Milliseconds until an element's position tells what a new rate did. */
const REACTION = 60;
const MOST_PASSES = 10;

export interface Steps {
  /** The rate at which it is to go on. */
  rate: number;
  /** How near its place is near enough, in seconds. */
  close: number;
  /** By how much the rate may differ meanwhile: what nobody hears may run as it likes. */
  silent: boolean;
  /** Whether the pitch is to follow the rate from then on. */
  bends?: boolean;
  signal: AbortSignal;
}

/** Completes with the event, or when it no longer matters. */
export function once(audio: HTMLMediaElement, type: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    audio.addEventListener(type, () => resolve(), { once: true, signal });
    signal.addEventListener('abort', () => resolve());
  });
}

/** `aheadBy` says by how many seconds the element is ahead of its place. */
export async function bringInStep(
  audio: HTMLMediaElement,
  aheadBy: () => number,
  { rate, close, silent, bends = false, signal }: Steps,
): Promise<void> {
  // What is stretched lies elsewhere than what isn't, so a song that will be stretched is from the beginning.
  audio.preservesPitch = !bends && rate !== 1;
  let looksClose = false;
  for (let pass = 0; pass < MOST_PASSES && !signal.aborted; pass++) {
    const ahead = aheadBy();
    if (Math.abs(ahead) < close) {
      // Right after a seek an element tells where it is going to be.
      if (looksClose) break;
      looksClose = true;
    } else {
      looksClose = false;
      const other = rateMeanwhile(ahead, rate, silent);
      audio.playbackRate = other;
      await wait((1000 * ahead) / (rate - other));
      if (signal.aborted) return;
      audio.playbackRate = rate;
    }
    await wait(REACTION);
  }
  if (!signal.aborted) audio.preservesPitch = !bends;
}

function rateMeanwhile(ahead: number, rate: number, silent: boolean): number {
  if (!silent) return rate * (ahead > 0 ? 0.99 : 1.01);
  if (Math.abs(ahead) > FAR) return ahead > 0 ? SLOWEST : 2 * rate;
  return rate - ahead / SHORT_WAY;
}
