/** Whether the page ever stalls while an administrator searches 20,000 accounts. */
import { unlockAdminArea } from '../../test/admin';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { tasksFrom } from './tasks';

/** Milliseconds that a task of the page may take. */
const LONGEST_TASK = 50;
const TEXTS = ['s', 'so', 'som', 'somm', 'somme', 'sommer', 'v', 'vo', 'vog', 'vogt'];

export async function benchAdmin(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['admin'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'admin');
    await unlockAdminArea(page, server);
    await page.getByRole('tab', { name: 'Nutzer', exact: true }).click();
    await page.locator('.adm-user').first().waitFor();
    const longest: number[] = [];
    for (const text of TEXTS) {
      const tasks = await tasksFrom(page, 'input', async () => {
        await page.locator('.adm-search').fill(text);
        await page.waitForTimeout(500);
      });
      longest.push(Math.max(...tasks));
    }
    const name = `a search in 20,000 accounts, against ${LONGEST_TASK} ms a task`;
    return [{ name, ratio: LONGEST_TASK / median(longest), limit: 1 }];
  } finally {
    await program.close();
    await server.stop();
  }
}
