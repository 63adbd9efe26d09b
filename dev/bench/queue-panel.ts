/** How long the queue panel takes to show a change in a long queue, against a short one. */
import type { Page } from 'playwright-core';
import { playFirstSong, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const SHORT = 50;
const LONG = 5000;
const ROUNDS = 60;

export async function benchQueuePanel(): Promise<BenchRow[]> {
  const short = await redrawTime(SHORT);
  const long = await redrawTime(LONG);
  return [{ name: `queue panel, ${LONG} tracks against ${SHORT}`, ratio: short / long, limit: 0.5 }];
}

/** The median in milliseconds in the running program, with a library of this many tracks as its queue. */
async function redrawTime(count: number): Promise<number> {
  const server = await startPracticeServer({ accounts: ['viel'] });
  const { library } = server.world.accounts[0]?.music ?? { library: new Map() };
  for (const name of [...library.keys()].slice(count)) library.delete(name);
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'viel');
    await playFirstSong(page);
    await page.locator('.qrow').nth(40).waitFor();
    return median(await redrawTimes(page));
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Moves an entry to and fro with the keyboard, each time until the page is laid out anew. */
function redrawTimes(page: Page): Promise<number[]> {
  return page.evaluate(async (rounds) => {
    const times: number[] = [];
    for (let round = 0; round < rounds; round++) {
      const [from, key] = round % 2 ? [11, 'ArrowUp'] : [10, 'ArrowDown'];
      const row = document.querySelector<HTMLElement>(`.qrow[data-qi="${from}"]`);
      const startedAt = performance.now();
      row?.dispatchEvent(
        new KeyboardEvent('keydown', { key, altKey: true, bubbles: true, cancelable: true }),
      );
      document.body.getBoundingClientRect();
      times.push(performance.now() - startedAt);
      if (row?.dataset['qi'] === String(from)) throw new Error('The row did not move');
      await new Promise((resolve) => setTimeout(resolve, 30));
    }
    return times;
  }, ROUNDS);
}
