/** How long the program takes from its process's start until its page is ready, against an empty page. */
import { join } from 'node:path';
import { type Program, type ProgramOptions, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const ROUNDS = 11;
export const EMPTY_PROGRAM = join(import.meta.dirname, 'empty-program');

export async function benchStart(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['viel'] });
  const { profile, removeProfile } = await firstStart(server.address);
  try {
    const own: number[] = [];
    const empty: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      own.push(await timeToReady({ server: server.address, profile }));
      empty.push(await timeToReady({ folder: EMPTY_PROGRAM }));
    }
    return [
      {
        name: 'start with 10,000 tracks, against an empty page',
        ratio: median(empty) / median(own),
        limit: 1 / 1.5,
      },
    ];
  } finally {
    await removeProfile();
    await server.stop();
  }
}

/** Leaves a profile with a signed-in user, who has 10,000 tracks unless another one is wanted. */
export async function firstStart(server: string, account = 'viel'): Promise<Program> {
  const first = await startProgram({ server, keepProfile: true });
  const page = await first.page('main');
  await signIn(page, account);
  await page.locator('.tab-btn[data-view="library"]').click();
  await page.waitForFunction(() =>
    ['kavoron_library_cache_v1', 'kavoron_likes_cache_v1'].every((key) => localStorage.getItem(key) !== null),
  );
  await first.close();
  return first;
}

export async function timeToReady(options: ProgramOptions): Promise<number> {
  const startedAt = Date.now();
  // Without the loading screen's own animation, which takes its time from the page.
  const program = await startProgram({ ...options, args: ['--force-prefers-reduced-motion'] });
  try {
    const page = await program.page(options.folder ? 'other' : 'main');
    const readyAt = await page.waitForFunction(
      () => {
        const [mark] = performance.getEntriesByName('kavoron-ready');
        return mark && performance.timeOrigin + mark.startTime;
      },
      undefined,
      // A window that doesn't show yet draws no frames, for which the wait would look otherwise.
      { polling: 50 },
    );
    // Without a user there would be no library to load.
    if (await page.locator('#authGate:not(.hidden)').count()) throw new Error('Nobody is signed in');
    return Number(await readyAt.jsonValue()) - startedAt;
  } finally {
    await program.close();
  }
}
