/** Whether the page holds a file while it uploads it. */
import { mkdtemp, rm, truncate, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { pageMemory } from './page-memory';
import { type BenchRow, median } from './row';

const MEGABYTE = 2 ** 20;
const FILE_SIZE = 200 * MEGABYTE;
/**
 * In megabytes. The row's ratio is this limit divided by the growth, so 10 MB of growth give 2 and
 * 40 MB give 0.5. Growth below 1 MB counts as 1, which keeps the ratio at 20 at most.
 */
const MOST_GROWTH = 20;
const SAMPLES = 15;
const PACE = 100;

export async function benchUploads(): Promise<BenchRow[]> {
  const folder = await mkdtemp(join(tmpdir(), 'kavoron-upload-'));
  const file = join(folder, 'Langes Set.mp3');
  // Only these three bytes are written; `truncate` then extends the file with zeros to its full
  // size.
  await writeFile(file, 'ID3');
  await truncate(file, FILE_SIZE);
  const server = await startPracticeServer({ accounts: ['leer'] });
  // Slow enough to look at the memory many times.
  server.fault('POST /api/uploads', { uploadRate: 40 * MEGABYTE });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'leer');
    await page.evaluate(() => window.KavoronUploads?.open());
    await page.locator('#ucDlg input[type="file"]').setInputFiles(file);
    await page.getByLabel('Das ist mein eigener Song').check();

    // What the page no longer needs would hide what it holds.
    async function heldMemory(): Promise<number> {
      await page.requestGC();
      await wait(PACE);
      return pageMemory(program.app.process().pid ?? 0);
    }
    // Their median is the base line, so a single odd sample doesn't shift it.
    const before: number[] = [];
    for (let sample = 0; sample < SAMPLES; sample++) before.push(await heldMemory());
    await page.getByRole('button', { name: 'Hochladen', exact: true }).click();
    const during: number[] = [];
    const converting = page.getByText('Wird umgewandelt');
    // Samples until the page says that it is converting; each pass takes at least `PACE`
    // milliseconds.
    while (!(await converting.isVisible())) during.push(await heldMemory());
    // The highest sample counts, so a short peak isn't averaged away. Dividing by 1024 makes
    // megabytes of kilobytes.
    const growth = (Math.max(...during) - median(before)) / 1024;
    console.log(`Megabytes that the page grew by, of a file of 200: ${growth.toFixed(1)}`);
    return [
      {
        name: 'growth of the page while it uploads 200 MB, against 20 MB',
        ratio: MOST_GROWTH / Math.max(1, growth),
        limit: 1,
      },
    ];
  } finally {
    // Happens after a failure too. The program goes first, since its page uses both the server and
    // the file.
    await program.close();
    await server.stop();
    await rm(folder, { recursive: true, force: true });
  }
}
