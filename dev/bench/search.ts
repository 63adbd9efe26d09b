/** Whether the page ever stalls between the last keystroke's answer and 200 drawn hits. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const ROUNDS = 15;
const HITS = 200;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;

export async function benchSearch(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    // The function below reaches the page as text, in which tsx calls this helper of its own.
    await page.evaluate('globalThis.__name = (named) => named');
    await page.keyboard.press('Control+K');
    await page.locator('#ksTabs .tracks').click();
    const longest: number[] = [];
    // By turns, so that each round draws all rows anew.
    for (let round = 0; round < ROUNDS; round++) {
      longest.push(await longestTask(page, round % 2 ? 'licht' : 'sterne'));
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

/** The longest that the page did nothing else, in milliseconds, from the input of the text until its hits are seen. */
function longestTask(page: Page, text: string): Promise<number> {
  return page.evaluate(
    async ([text, hits]) => {
      const input = document.getElementById('ksInput') as HTMLInputElement;
      const rows = () => [
        ...document.querySelectorAll('#ksBody .ks-row .row-sub, #ksBody .ks-row .row-title'),
      ];
      const areDrawn = () => {
        const drawn = rows();
        return (
          drawn.length === 2 * hits && drawn[0]?.parentElement?.textContent?.toLowerCase().includes(text)
        );
      };
      const { port1, port2 } = new MessageChannel();
      let last = performance.now();
      let longest = 0;
      port1.onmessage = () => {
        const now = performance.now();
        longest = Math.max(longest, now - last);
        last = now;
        port2.postMessage(null);
      };
      input.value = text;
      input.dispatchEvent(new Event('input', { bubbles: true }));
      port2.postMessage(null);
      for (const end = last + 10_000; !areDrawn(); ) {
        if (performance.now() > end) throw new Error(`The hits for "${text}" did not come`);
        await new Promise((resolve) => setTimeout(resolve, 20));
      }
      // Until they are painted, and their covers have come.
      await new Promise((resolve) => setTimeout(resolve, 300));
      port1.close();
      return longest;
    },
    [text, HITS] as const,
  );
}
