/** Renames files that other programs may hold. */
import { rename } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

/** What Windows says while somebody holds one of the two: a virus scanner the new file, a reader the one to replace. */
const HELD = ['EACCES', 'EBUSY', 'EPERM'];
/** Milliseconds before each further try. */
const WAITS = [150, 150, 300, 600, 1200, 2400, 4800];

const isHeld = (failure: unknown) =>
  failure instanceof Error && 'code' in failure && HELD.includes(String(failure.code));

/** As `rename`, but tries for some seconds when a file is held; it replaces what stands at `to`. */
export async function renameWhenFree(from: string, to: string): Promise<void> {
  for (const pause of WAITS) {
    try {
      return await rename(from, to);
    } catch (failure) {
      if (!isHeld(failure)) throw failure;
      await wait(pause);
    }
  }
  await rename(from, to);
}
