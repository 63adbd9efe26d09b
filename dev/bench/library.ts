/** How fast the library of 50,000 tracks answers, against one of 500, and whether scrolling through it ever stalls. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { inventedTracks } from '../server/invented-libraries';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper } from './sound';

const ROUNDS = 15;
/** Milliseconds that a task of the page may take while scrolling. */
const LONGEST_TASK = 50;

interface Times {
  firstRows: number;
  keystroke: number;
}

export async function benchLibrary(): Promise<BenchRow[]> {
  const [small, large] = [await openLibrary(500), await openLibrary(50_000)];
  try {
    const few = await measure(small.page);
    const many = await measure(large.page);
    const longest = await longestTaskWhileScrolling(large.page);
    return [
      {
        name: 'first rows of 50,000 tracks, against 500',
        ratio: few.firstRows / many.firstRows,
        limit: 1 / 5,
      },
      {
        name: 'keystroke in their filter, against 500',
        ratio: few.keystroke / many.keystroke,
        limit: 1 / 10,
      },
      { name: 'scrolling through them, against 50 ms a task', ratio: LONGEST_TASK / longest, limit: 1 },
    ];
  } finally {
    await small.close();
    await large.close();
  }
}

export async function openLibrary(count: number) {
  const server = await startPracticeServer({ accounts: ['leer'] });
  const library = server.world.account('leer')?.music.library;
  // Filled before the program starts, so that it finds the whole library at its first request. The
  // name is the key: a second track of the same name would replace the first.
  for (const track of inventedTracks(count)) library?.set(track.name, track);
  const program = await startProgram({ server: server.address });
  const page = await program.page('main');
  await signIn(page, 'leer');
  await showLibrary(page);
  return {
    page,
    async close() {
      await program.close();
      await server.stop();
    },
  };
}

/**
 * Also needed after a reload, as in language.ts, because a new document loses whatever was put
 * into the old one.
 */
export async function showLibrary(page: Page): Promise<void> {
  await page.locator('.tab-btn[data-view="library"]').click();
  await page.locator('#libModeFiles').waitFor();
  await bringHelper(page);
}

/** Median times from a click, or a key, to rows that are laid out. */
export async function measure(page: Page): Promise<Times> {
  const { firstRows, keystroke } = await page.evaluate(async (rounds) => {
    const find = (id: string) => document.getElementById(id) as HTMLInputElement;
    const rows = find('libraryRows');

    async function untilDrawn(act: () => void): Promise<number> {
      // The promise's function runs at once, so the observer is already watching when act()
      // changes the rows. The timeout is never cleared, but a rejection after the promise is
      // settled has no effect.
      const drawn = new Promise((resolve, reject) => {
        setTimeout(reject, 5000, new Error('The rows stayed as they were'));
        const observer = new MutationObserver(() => {
          observer.disconnect();
          // Reading the height forces the layout, so its cost is part of the measured time.
          resolve(rows.offsetHeight);
        });
        observer.observe(rows, { childList: true, subtree: true });
      });
      const startedAt = performance.now();
      act();
      await drawn;
      const time = performance.now() - startedAt;
      await new Promise((resolve) => setTimeout(resolve, 100));
      return time;
    }
    function type(text: string): void {
      // Setting the value from a script fires no event, so the input event has to follow by hand.
      find('librarySearch').value = text;
      find('librarySearch').dispatchEvent(new Event('input', { bubbles: true }));
    }

    const times: Record<keyof Times, number[]> = { firstRows: [], keystroke: [] };
    for (let round = 0; round < rounds; round++) {
      times.firstRows.push(await untilDrawn(() => find('libModeFiles').click()));
      // Each text differs from the one before, as untilDrawn fails after five seconds if no row
      // changes. The empty one at the end clears the filter for the next round.
      for (const text of ['gold', 'wind', 'tag', 'mond', '']) {
        times.keystroke.push(await untilDrawn(() => type(text)));
      }
      // Leaves the file list, so that the next round's click has rows to replace.
      await untilDrawn(() => find('libModeLikes').click());
    }
    return times;
  }, ROUNDS);
  return { firstRows: median(firstRows), keystroke: median(keystroke) };
}

function longestTaskWhileScrolling(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const view = document.getElementById('views') as HTMLElement;
    // Starts at 1 because the caller divides by it. The browser reports only tasks of more than 50
    // ms, so the ratio is 50 if there were none, and 0.625 if the longest took 80 ms.
    let longest = 1;
    const observer = new PerformanceObserver((tasks) => {
      for (const { duration } of tasks.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: 'longtask' });
    // The height is read anew on each turn, since it may change on the way. One pixel of tolerance
    // is needed because scroll positions can be fractions that never quite reach the end.
    while (view.scrollTop + view.clientHeight < view.scrollHeight - 1) {
      view.scrollTop += 3 * view.clientHeight;
      await new Promise(requestAnimationFrame);
    }
    // Long tasks are reported with a delay, so the observer has to outlive the scrolling.
    await new Promise((resolve) => setTimeout(resolve, 500));
    observer.disconnect();
    return longest;
  });
}
