/** Whether the page ever stalls between the last keystroke's answer and 200 drawn hits. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { tasksFrom } from './tasks';

const HITS = 200;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;
/** By turns, so that each draws all of its hits anew. */
const TEXTS = Array.from({ length: 10 }, (_, round) => (round % 2 ? 'licht' : 'sterne'));

export async function benchSearch(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await page.keyboard.press('Control+K');
    await page.locator('#ksTabs .tracks').click();
    const longest: number[] = [];
    for (const text of TEXTS) {
      const [, ...tasks] = await tasksFrom(page, 'input', () => search(page, text));
      longest.push(Math.max(...tasks));
    }
    return [
      {
        name: `${HITS} hits of the search, against ${LONGEST_TASK} ms a task`,
        ratio: LONGEST_TASK / median(longest),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Types the text, and waits until its hits are drawn and painted. */
async function search(page: Page, text: string): Promise<void> {
  await page.locator('#ksInput').fill(text);
  // Playwright's own ways to wait would keep the page busier than the search does.
  const countHits = `[...document.querySelectorAll('#ksBody .ks-row')].filter((row) => row.textContent.toLowerCase().includes('${text}')).length`;
  do await page.waitForTimeout(200);
  while ((await page.evaluate(countHits)) !== HITS);
  await page.waitForTimeout(300);
}
