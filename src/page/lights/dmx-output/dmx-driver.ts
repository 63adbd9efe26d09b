/** What the ways to the lamps have in common: each gets the frames to a kind of interface. */
import { wait } from '../../../shared/wait';
import type { LightSettings } from '../../facades/lights';

/** Channels of a universe. */
export const CHANNELS = 512;
export const DARK = new Uint8Array(CHANNELS);

export interface OutputContext {
  /** Read anew each time: a loaded setup replaces them. */
  settings(): LightSettings;
  save(): void;
  /** Four universes; adapters send the first. */
  readonly frames: Uint8Array;
  countFrame(): void;
}

export interface DmxDriver {
  /** Sends the frame that is due. Adapters that keep a pace of their own do so from `start` on instead. */
  send?(): void;
  start?(): void;
  /** Why nothing that is sent can arrive, in a text for the user; empty where nothing is known to be wrong. */
  fault?(): string;
  /** Leaves the lamps dark, unless the adapter has failed. Never fails itself, and takes a second at most. */
  close(): Promise<void>;
}

/** Tells that an adapter has failed, with a German text for the user. */
export type Lose = (error: string) => void;

export const LOST = 'Verbindung zum USB-Adapter verloren';

/** In milliseconds. An adapter that has stopped answering holds nobody up for longer. */
const BRIEFLY = 200;

/** Waits briefly for something that may fail or never end. */
export const settled = (work: Promise<unknown> | null): Promise<unknown> =>
  Promise.race([Promise.resolve(work).catch(() => {}), wait(BRIEFLY)]);

/** Fails after so many milliseconds. What was asked of the device goes on. */
export async function within<Result>(milliseconds: number, work: Promise<Result>): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new DOMException('timeout', 'TimeoutError')), milliseconds);
  });
  return Promise.race([work, tooLate]).finally(() => clearTimeout(timer));
}

/** In milliseconds. Some adapters hang while they open, such as those of Bluetooth devices that are out of reach. */
const LONGEST_OPENING = 1000;

/** Gives up an adapter that hangs while it opens, or no other could be connected. Closes one that fails. */
export async function openInTime<Opened>(
  opening: Promise<Opened>,
  close: () => Promise<void>,
): Promise<Opened> {
  try {
    return await within(LONGEST_OPENING, opening);
  } catch (failure) {
    // One that opens after all would stay taken.
    opening.finally(close).catch(() => {});
    throw failure;
  }
}

/** Milliseconds between frames. */
export const framePace = ({ rate }: Pick<LightSettings, 'rate'>): number => 1000 / (rate > 0 ? rate : 40);

/**
 * Sends one frame at a time to an adapter. Those that come meanwhile are dropped, so that a slow one loses frames
 * instead of falling behind.
 */
export function sendOneByOne(
  { frames, countFrame }: OutputContext,
  write: (frame: Uint8Array) => Promise<void>,
  closeAdapter: () => Promise<void>,
  lose: Lose,
): DmxDriver {
  let inFlight: Promise<void> | null = null;
  let isLost = false;
  const send = async () => {
    try {
      await write(frames.subarray(0, CHANNELS));
      countFrame();
    } catch {
      isLost = true;
      lose(LOST);
    }
    inFlight = null;
  };
  return {
    send() {
      inFlight ??= send();
    },
    async close() {
      await settled(inFlight);
      if (!isLost) await settled(write(DARK));
      await closeAdapter();
    },
  };
}
