import { rename } from 'node:fs/promises';
import { setTimeout as wait } from 'node:timers/promises';

const TRIES = 50;
const PAUSE = 150;

/**
 * On Windows a file can be neither renamed nor replaced while another program reads it. Virus scanners do that with what
 * was just written, and streaming software with the current song's text, so it is tried again for some seconds.
 */
export async function renamePatiently(from: string, to: string): Promise<void> {
  for (let tries = 1; ; tries++) {
    try {
      return await rename(from, to);
    } catch (failure) {
      if (tries === TRIES) throw failure;
    }
    await wait(PAUSE);
  }
}
