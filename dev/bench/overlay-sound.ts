/** How much of a core the player's page needs to tell overlays what the music sounds like. */
import { get, type IncomingMessage } from 'node:http';
import type { Page } from 'playwright-core';
import { playFirstSong, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const ROUNDS = 7;
const ROUND_TIME = 3000;
const SHARE = 0.02;

/** The share of a core's time that the page's scripts take. */
async function scriptsDuring(page: Page, time: number): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    return metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? Number.NaN;
  };
  const before = await read();
  await page.waitForTimeout(time);
  const after = await read();
  await session.detach();
  return (after - before) / (time / 1000);
}

export async function benchOverlaySound(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await playFirstSong(page);
    const port = await page.evaluate(() => window.KavoronConfig?.overlayPort);
    await program.app.evaluate(({ BrowserWindow }) => {
      for (const window of BrowserWindow.getAllWindows()) window.hide();
    });

    const costs: number[] = [];
    // They take turns, so that a busy moment strikes both.
    for (let round = 0; round < ROUNDS; round++) {
      const alone = await scriptsDuring(page, ROUND_TIME);
      const overlay = await new Promise<IncomingMessage>((resolve, reject) =>
        get(`http://127.0.0.1:${port}/api/events`, resolve).on('error', reject),
      );
      overlay.resume();
      costs.push((await scriptsDuring(page, ROUND_TIME)) - alone);
      overlay.destroy();
    }
    return [
      {
        name: `30 sound frames a second for the overlays, against ${SHARE * 100} % of a core`,
        ratio: SHARE / Math.max(0.0001, median(costs)),
        limit: 1,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
