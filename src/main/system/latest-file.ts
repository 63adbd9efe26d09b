/** Keeps a file at the latest of many contents: those that come while one is being written replace each other. */
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { renameWhenFree } from './rename-file';

/** The file is replaced as a whole, so that nobody reads half of it. */
async function replace(path: () => string, content: string): Promise<void> {
  const file = path();
  await mkdir(dirname(file), { recursive: true });
  // It must be on the disk before it takes the other's place, or a power cut leaves neither.
  await writeFile(`${file}.new`, content, { flush: true });
  await renameWhenFree(`${file}.new`, file);
}

/** What can't be written is left out. */
export function createLatestFile(path: () => string): (content: string) => Promise<void> {
  let waiting: string | undefined;
  let isWriting = false;

  return async (content) => {
    waiting = content;
    if (isWriting) return;
    isWriting = true;
    while (waiting !== undefined) {
      const next = waiting;
      waiting = undefined;
      await replace(path, next).catch((failure) => console.warn('[Kavoron]', failure));
    }
    isWriting = false;
  };
}
