/** Whether a broadcast from the manager needs more memory the longer it runs. */
import { setTimeout as wait } from 'node:timers/promises';
import { type Program, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { pageMemory } from './page-memory';
import { type BenchRow, median } from './row';

const MINUTE = 60_000;
const SAMPLES = 7;

/** Garbage comes and goes, so it looks several times. */
async function usualMemory(program: Program): Promise<number> {
  const samples: number[] = [];
  for (let sample = 0; sample < SAMPLES; sample++) {
    samples.push(pageMemory(program.app.process().pid ?? 0));
    await wait(2000);
  }
  return median(samples);
}

export async function benchLongBroadcast(): Promise<BenchRow> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address, switches: server.switches });
  try {
    const page = await program.page('main');
    await signIn(page, 'lena');
    await page.evaluate(() => window.KavoronSettings?.open('community'));
    await page.locator('#onairMgrToggle').check();
    await page.keyboard.press('Escape');
    await page.getByRole('button', { name: 'On Air Manager' }).click();
    await page.locator('#oamSrcs').getByRole('button', { name: 'Kamera' }).click();
    await page.locator('#oamGo').getByRole('button', { name: 'Live gehen' }).click();
    await page.locator('#oamGo').getByRole('button', { name: 'Beenden' }).waitFor();
    await wait(MINUTE);
    const first = await usualMemory(program);
    await wait(4 * MINUTE);
    const last = await usualMemory(program);
    console.log(
      `Megabytes after a minute: ${Math.round(first / 1024)}; after five: ${Math.round(last / 1024)}`,
    );
    return { name: "a broadcast's memory after a minute, against five", ratio: first / last, limit: 1 / 1.1 };
  } finally {
    await program.close();
    await server.stop();
  }
}
