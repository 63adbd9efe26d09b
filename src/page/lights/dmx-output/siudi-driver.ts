/** Sends frames to a SIUDI interface all the time: without data it falls asleep. */
import { wait } from '../../../shared/wait';
import {
  CHANNELS,
  DARK,
  type DmxDriver,
  framePace,
  LOST,
  type Lose,
  type OutputContext,
  settled,
  within,
} from './dmx-driver';
import {
  clearHalt,
  failureName,
  failureText,
  isTimeout,
  type SiudiAdapter,
  type SiudiReport,
  sendFrame,
} from './siudi-adapter';

/** In milliseconds. */
const LONGEST_SEND = 1500;
const SHORTEST_PACE = 20;
const MOST_FAILURES = 5;
export const UNSUITED =
  'Der Adapter nimmt die Daten so nicht an. „Adapter durchsuchen“ probiert andere Wege aus.';

/** `onUnsuited` is told when the adapter doesn't take data in this way: trying again wouldn't help. */
export function driveSiudi(
  adapter: SiudiAdapter,
  report: SiudiReport,
  { settings, frames, countFrame }: OutputContext,
  lose: Lose,
  onUnsuited: () => void,
): DmxDriver {
  let isOver = false;
  let isLost = false;
  let running: Promise<void> | null = null;

  const giveUp = (error: string) => {
    isLost = true;
    lose(error);
  };
  const run = async () => {
    let failures = 0;
    while (!isOver) {
      try {
        const written = await within(LONGEST_SEND, sendFrame(adapter, frames.subarray(0, CHANNELS)));
        if (written < CHANNELS) report.short++;
        report.frames++;
        countFrame();
        failures = 0;
      } catch (failure) {
        report.lastError = failureText(failure);
        if (isOver) return;
        if (isTimeout(failure)) {
          onUnsuited();
          return giveUp(UNSUITED);
        }
        if (++failures > MOST_FAILURES || failureName(failure) === 'NotFoundError') return giveUp(LOST);
        await clearHalt(adapter).catch(() => {});
      }
      await wait(Math.max(SHORTEST_PACE, framePace(settings())));
    }
  };
  return {
    start() {
      running = run();
    },
    async close() {
      isOver = true;
      await settled(running);
      if (!isLost) await settled(sendFrame(adapter, DARK));
      await settled(adapter.device.close());
    },
  };
}
