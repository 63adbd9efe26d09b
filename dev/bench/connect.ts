/** What the layers and heartbeats for the user's other devices cost while none of them is steered. */
import { copyFile, rm } from 'node:fs/promises';
import { resolve } from 'node:path';
import { build } from 'electron-vite';
import { signIn, startProgram } from '../program';
import { phones } from '../server/people/devices';
import { startPracticeServer } from '../server/server';
import { prepareCachedSong } from './playback';
import type { BenchRow } from './row';
import { compareTimeToSound } from './sound';

/** Inside the project, where the program finds its packages. */
const FOLDER = resolve('.cache/without-connect');

/** The same program, in which this one feature starts nothing. */
async function buildWithout(): Promise<void> {
  const plugin = {
    name: 'without-connect',
    load: (id: string) =>
      id.endsWith('/account/connect/connect.ts') ? 'export const startConnect = () => {};' : null,
  };
  await build({ logLevel: 'warn', build: { outDir: `${FOLDER}/out` }, plugins: [plugin] });
  await copyFile('package.json', `${FOLDER}/package.json`);
}

/** How fast a cached song sounds after a click, in relation to a bare media element in the same page. */
async function speedOf(folder?: string): Promise<number> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address, ...(folder && { folder }) });
  try {
    const account = server.world.account('lena');
    for (const phone of account ? phones(account).slice(1) : []) phone.isThere = false;
    const page = await program.page('main');
    await signIn(page);
    const hasConnect = await page.evaluate(() => window.KavoronConnect !== undefined);
    if (hasConnect === Boolean(folder)) throw new Error('The two programs are not what they should be');
    await prepareCachedSong(page);
    return await compareTimeToSound(page);
  } finally {
    await program.close();
    await server.stop();
  }
}

export async function benchConnect(): Promise<BenchRow[]> {
  await buildWithout();
  try {
    const without = await speedOf(FOLDER);
    return [
      {
        name: 'cached song from a click to its sound beside an idle device, against a program without Connect',
        ratio: (await speedOf()) / without,
        limit: 1 / 1.1,
      },
    ];
  } finally {
    await rm(FOLDER, { recursive: true, force: true });
  }
}
