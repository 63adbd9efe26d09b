/** What the wallpaper's scripts cost beyond those of the plain fullscreen player, with all that moves to the beat. */
import type { Page } from 'playwright-core';
import { playFirstSong, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { traceOf } from './tasks';

const ROUNDS = 5;
const ROUND_TIME = 2000;
/** In milliseconds. */
const FRAME = 1000 / 60;
/** The share of a core. */
const MOST_WORK = 0.05;

export async function benchWallpaper(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await playFirstSong(page);
    await page.locator('#dtbTitle').click();
    // Without a graphics card a large picture would take the time of most frames.
    await page.setViewportSize({ width: 320, height: 240 });

    const differences: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      differences.push((await workOfFrames(page, true)) - (await workOfFrames(page, false)));
    }
    return [
      {
        name: 'unused part of a core with the wallpaper, against the plain fullscreen player',
        ratio: 1 - median(differences),
        limit: 1 - MOST_WORK,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** The share of a core that the scripts of each frame use, at sixty frames a second. */
async function workOfFrames(page: Page, on: boolean): Promise<number> {
  await page.evaluate((on) => {
    const effects = { wobble: true, blurBeat: true, hueRotate: true, hueBass: true, hueBeat: true };
    window.KavoronWallpaper?.apply({ ...effects, on });
  }, on);
  await page.waitForTimeout(300);
  const events = await traceOf(page, () => page.waitForTimeout(ROUND_TIME));
  const scripts = events.filter(({ name }) => name === 'FireAnimationFrame');
  const frames = events.filter(
    ({ name, tid, ts, dur = 0 }) =>
      name === 'RunTask' &&
      scripts.some((script) => script.tid === tid && script.ts >= ts && script.ts < ts + dur),
  ).length;
  const work = scripts.reduce((sum, { tdur = 0 }) => sum + tdur / 1000, 0);
  return work / frames / FRAME;
}
