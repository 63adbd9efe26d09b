/** How fast the home view shows with hundreds of songs, against a few, and whether it ever stalls. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { trackRecord } from '../server/routes/music/discovery-routes';
import { feeds } from '../server/routes/music/for-you-routes';
import { startPracticeServer } from '../server/server';
import { streamSongs } from '../server/streams';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';
import { tasksFrom } from './tasks';

const ROUNDS = 15;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;

export async function benchHome(): Promise<BenchRow[]> {
  // The two programs open one after the other and then both stay open, so each is measured with
  // the other one idle beside it.
  const [small, large] = [await openHome(2, 6), await openHome(20, 30)];
  try {
    const few = await untilShown(small.page);
    const many = await untilShown(large.page);
    return [
      { name: 'the home view with 20 shelves of 30 songs, against 2 of 6', ratio: few / many, limit: 1 / 3 },
      {
        name: `going there and through all of them, against ${LONGEST_TASK} ms a task`,
        ratio: LONGEST_TASK / (await longestTask(large.page)),
        limit: 1,
      },
    ];
  } finally {
    await small.close();
    await large.close();
  }
}

async function openHome(shelves: number, songs: number) {
  const server = await startPracticeServer({ accounts: ['leer'] });
  const account = server.world.account('leer');
  if (!account) throw new Error('The practice server lacks its account');
  // Each shelf takes its own stretch of the songs: with 30 a shelf, shelf 3 gets numbers 90 to
  // 119. They are set before the program starts, so its first feed already has them.
  feeds(account).shelves = Array.from({ length: shelves }, (_, shelf) => ({
    id: `mix_${shelf}`,
    type: 'tracks',
    title: `Mix ${shelf + 1}`,
    items: streamSongs
      .slice(shelf * songs, (shelf + 1) * songs)
      .map((song) => trackRecord(server.address, song)),
  }));
  const program = await startProgram({ server: server.address });
  const page = await program.page('main');
  await signIn(page, 'leer');
  await bringHelper(page);
  // Counted from zero, the last of 20 shelves of 30 is tile 599. Once it is in the document, no
  // measurement runs into a feed that is still being built; it needn't be visible.
  await page
    .locator('#fyShelves .tile[data-click]')
    .nth(shelves * songs - 1)
    .waitFor({ state: 'attached' });
  return {
    page,
    async close() {
      await program.close();
      await server.stop();
    },
  };
}

/** The median time from the click on the tab to the picture with the shelves. */
async function untilShown(page: Page): Promise<number> {
  const times = await page.evaluate(async (rounds) => {
    const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));
    const open = (view: string) =>
      document.querySelector<HTMLElement>(`.tab-btn[data-view="${view}"]`)?.click();
    const taken: number[] = [];
    for (let round = 0; round < rounds; round++) {
      // Each round starts from the other view, and the pause keeps the work of that switch out of
      // the measured time.
      open('library');
      await wait(200);
      const startedAt = performance.now();
      open('download');
      await new Promise(requestAnimationFrame);
      // The next task comes when the frame is drawn.
      await new Promise((resolve) => {
        // A message arrives as a task of its own, without the minimum delay that nested timers can
        // get and that would count into the time.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = resolve;
        port2.postMessage(null);
      });
      taken.push(performance.now() - startedAt);
      // Checked after the time is taken, since the check itself may cost a style calculation. A
      // view without shelves would otherwise pass as a fast one.
      if (!document.querySelector('#fyShelves .tile')?.checkVisibility())
        throw new Error('The shelves are missing');
      await wait(200);
    }
    return taken;
  }, ROUNDS);
  return median(times);
}

/** The median of several ways from another view through the whole feed. */
async function longestTask(page: Page): Promise<number> {
  const longest: number[] = [];
  for (let round = 0; round < 5; round++) {
    await page.locator('.tab-btn[data-view="library"]').click();
    const tasks = await tasksFrom(page, 'click', () => scrollThrough(page));
    // One way counts by its worst task, and the median of the five keeps a single hiccup from
    // deciding: 20, 22, 25, 30 and 90 ms give 25.
    longest.push(Math.max(...tasks));
    await page.locator('#views').evaluate((views) => views.scrollTo(0, 0));
  }
  return median(longest);
}

async function scrollThrough(page: Page): Promise<void> {
  await page.locator('.tab-btn[data-view="download"]').click();
  // Wheel turns go to whatever lies under the mouse, so it has to be over the shelves first.
  await page.locator('#fyShelves .tile').first().hover();
  // Up to 6,750 pixels, in steps about one frame of a 60 Hz screen apart.
  for (let turn = 0; turn < 45; turn++) {
    await page.mouse.wheel(0, 150);
    await page.waitForTimeout(16);
  }
  await page.waitForTimeout(300);
}
