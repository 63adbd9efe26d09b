/** Keeps a file at the latest of many contents: those that come while one is being written replace each other. */
import { mkdir, rename, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

/** The file is replaced as a whole, so that nobody reads half of it. What can't be written is left out. */
export function createLatestFile(path: () => string): (content: string) => Promise<void> {
  let waiting: string | undefined;
  let isWriting = false;

  async function write(content: string): Promise<void> {
    const file = path();
    await mkdir(dirname(file), { recursive: true });
    await writeFile(`${file}.new`, content);
    await rename(`${file}.new`, file);
  }

  return async (content) => {
    waiting = content;
    if (isWriting) return;
    isWriting = true;
    while (waiting !== undefined) {
      const next = waiting;
      waiting = undefined;
      try {
        await write(next);
      } catch (failure) {
        console.warn('[Kavoron]', failure);
      }
    }
    isWriting = false;
  };
}
