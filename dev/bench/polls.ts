/** How much of a processor core the idle page needs to stay current about many friends. */
import { setTimeout as wait } from 'node:timers/promises';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const ROUNDS = 7;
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
    const session = await page.context().newCDPSession(page);
    await session.send('Performance.enable');

    /** Milliseconds that the page's thread worked meanwhile. */
    const worked = async (work: () => Promise<void>): Promise<number> => {
      const total = async () => {
        const { metrics } = await session.send('Performance.getMetrics');
        return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000;
      };
      const before = await total();
      await work();
      return (await total()) - before;
    };
    const friend = server.world.account('viel-1');
    const rounds = async (poll: boolean) => {
      for (let round = 0; round < POLLS; round++) {
        // Somebody is always doing something new.
        if (friend) friend.life = { device: `Gerät ${round}`, rhythm: [['is there', 60]] };
        await page.evaluate((poll) => (poll ? window.KavoronFriends?.reload() : undefined), poll);
        await wait(50);
      }
    };

    const costs: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const idle = await worked(() => rounds(false));
      costs.push(((await worked(() => rounds(true))) - idle) / POLLS);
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
