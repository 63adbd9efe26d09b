/** How much of a processor core the idle page needs to stay current about many friends. */
import { setTimeout as wait } from 'node:timers/promises';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { tasksFrom } from './tasks';

const ROUNDS = 5;
const POLLS = 20;
/** Milliseconds from one poll to the next, and how much of that time the page may work. */
const PACE = 10_000;
const SHARE = 0.01;

export async function benchPolls(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['viel'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'viel');
    await page.locator('.kf-row').first().waitFor();
    const friend = server.world.account('viel-1');

    /** Milliseconds that the page works while it asks so many times, or while as much time goes by. */
    const worked = async (poll: boolean): Promise<number> => {
      const tasks = await tasksFrom(page, 'click', async () => {
        await page.evaluate(() => document.body.click());
        for (let round = 0; round < POLLS; round++) {
          // Somebody is always doing something new.
          if (friend) friend.life = { device: `Gerät ${round}`, rhythm: [['is there', 60]] };
          await page.evaluate((poll) => (poll ? window.KavoronFriends?.reload() : undefined), poll);
          await wait(50);
        }
      });
      return tasks.reduce((sum, task) => sum + task, 0);
    };

    const costs: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const idle = await worked(false);
      costs.push(((await worked(true)) - idle) / POLLS);
    }
    return [
      {
        name: `the friends' poll, against ${SHARE * 100} % of a core`,
        ratio: (PACE * SHARE) / Math.max(0.01, median(costs)),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
