/** Whether the page keeps up while a colour is dragged in the design studio, beside the largest library. */
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { tasksFrom } from './tasks';

const ROUNDS = 5;
const FRAMES = 60;
/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;

export async function benchDesign(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['riesig'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'riesig');
    await page.locator('.tab-btn[data-view="library"]').click();
    await page.locator('#libModeFiles').click();
    await page.locator('#libraryRows .row').first().waitFor();
    await page.evaluate(() => window.KavoronDesignStudio?.open('colors'));
    await page.locator('#dsColor').waitFor();
    await page.waitForTimeout(1000);

    const longest: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const tasks = await tasksFrom(page, 'input', () => page.evaluate(dragColor, FRAMES));
      longest.push(Math.max(...tasks));
    }
    return [
      {
        name: `dragging a colour beside 50,000 songs, against ${LONGEST_TASK} ms a task`,
        ratio: LONGEST_TASK / median(longest),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Runs in the page: another colour on each frame, as the picker gives them. */
async function dragColor(frames: number): Promise<void> {
  const picker = document.querySelector<HTMLInputElement>('#dsColor');
  if (!picker) throw new Error('There is no colour picker');
  for (let frame = 0; frame < frames; frame++) {
    const share = Math.round((frame / frames) * 255);
    picker.value = `#${[share, 255 - share, 160].map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
    picker.dispatchEvent(new Event('input', { bubbles: true }));
    await new Promise(requestAnimationFrame);
  }
}
