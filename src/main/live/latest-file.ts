/** Keeps a file at the latest of many contents: those that come while one is being written replace each other. */
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

/** On Windows a file can't be replaced while another program reads it, as streaming software does every second. */
const TRIES = 5;
const PAUSE = 150;

/** The file is replaced as a whole, so that nobody reads half of it. What can't be written is left out. */
export function createLatestFile(path: () => string): (content: string) => Promise<void> {
  let waiting: string | undefined;
  let isWriting = false;

  async function replace(content: string): Promise<void> {
    const file = path();
    await mkdir(dirname(file), { recursive: true });
    await writeFile(`${file}.new`, content);
    await rename(`${file}.new`, file);
  }

  /** Newer content makes further tries needless. */
  async function write(content: string): Promise<void> {
    for (let tries = 1; waiting === undefined; tries++) {
      try {
        return await replace(content);
      } catch (failure) {
        if (tries === TRIES) return console.warn('[Kavoron]', failure);
      }
      await wait(PAUSE);
    }
  }

  return async (content) => {
    waiting = content;
    if (isWriting) return;
    isWriting = true;
    while (waiting !== undefined) {
      const next = waiting;
      waiting = undefined;
      await write(next);
    }
    isWriting = false;
  };
}
