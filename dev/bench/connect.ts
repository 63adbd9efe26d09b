/** What the layers and heartbeats for the user's other devices cost while none of them is steered. */
import { copyFile, rm } from 'node:fs/promises';
import { resolve } from 'node:path';
import { build } from 'electron-vite';
import { signIn, startProgram } from '../program';
import { phones } from '../server/people/devices';
import { startPracticeServer } from '../server/server';
import { prepareCachedSong } from './playback';
import { type BenchRow, median } from './row';
import { preparePlayers, ROUNDS, timeToSound } from './sound';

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

async function openProgram(folder?: string) {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address, ...(folder && { folder }) });
  const account = server.world.account('lena');
  for (const phone of account ? phones(account).slice(1) : []) phone.isThere = false;
  const page = await program.page('main');
  await signIn(page);
  const hasConnect = await page.evaluate(() => window.KavoronConnect !== undefined);
  if (hasConnect === Boolean(folder)) throw new Error('The program is not what it should be');
  await prepareCachedSong(page);
  await preparePlayers(page);
  const close = async () => {
    await program.close();
    await server.stop();
  };
  return { page, close };
}

export async function benchConnect(): Promise<BenchRow[]> {
  await buildWithout();
  const open: (Awaited<ReturnType<typeof openProgram>> & { times: number[] })[] = [];
  try {
    // A program that was opened later is a little faster: in this order that strikes both kinds alike.
    for (const folder of [FOLDER, undefined, undefined, FOLDER]) {
      open.push({ ...(await openProgram(folder)), times: [] });
    }
    // The first round only builds what all keep. They take turns, so that a busy moment strikes them all.
    for (let round = 0; round <= ROUNDS / 2; round++) {
      for (const { page, times } of open) {
        const time = await timeToSound(page, 'own', round);
        if (round > 0) times.push(time);
      }
    }
    const [without = 0, own = 0, ownToo = 0, withoutToo = 0] = open.map(({ times }) => median(times));
    return [
      {
        name: 'cached song from a click to its sound beside an idle device, against a program without Connect',
        ratio: (without + withoutToo) / (own + ownToo),
        limit: 1 / 1.1,
      },
    ];
  } finally {
    for (const { close } of open) await close();
    await rm(FOLDER, { recursive: true, force: true });
  }
}
