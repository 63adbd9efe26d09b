/** Whether the page ever stalls between the last keystroke's answer and 200 drawn hits. */
import type { Page } from 'playwright-core';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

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
    for (const text of TEXTS) longest.push(await longestTask(page, () => search(page, text)));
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

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds: when it began, and for how long the processor worked on it. */
  ts: number;
  tdur?: number;
  args: { name?: string; data?: { type?: string } };
}

/** The longest that the page's thread worked on one task from an input on, in milliseconds, whatever else the machine does. */
async function longestTask(page: Page, work: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) => events.push(...(value as unknown as TraceEvent[])));
  const complete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['devtools.timeline', 'disabled-by-default-devtools.timeline'] },
  });
  await work();
  await session.send('Tracing.end');
  await complete;
  await session.detach();

  const input = events.find(({ name, args }) => name === 'EventDispatch' && args.data?.type === 'input');
  if (!input) throw new Error('The trace holds no input');
  const tasks = events.filter(
    ({ name, pid, tid, ts }) => name === 'RunTask' && pid === input.pid && tid === input.tid && ts > input.ts,
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}
