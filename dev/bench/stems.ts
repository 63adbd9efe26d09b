/** How long the karaoke studio's stems take to come together again, against the time that their correction needs. */
import type { Page } from 'playwright-core';
import type {} from '../../src/page/facades/player';
import { signIn, startProgram } from '../program';
import { Client } from '../server/client';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';

const TRACK = 'Marlene Wattenrand - Salz auf den Scheiben.flac';
const ROUNDS = 5;
/** In seconds. */
const OFFSET = 0.1;
const TOGETHER = 0.015;
/** The correction plays a stem by this share faster or slower. */
const CORRECTION = 0.03;

export async function benchStems(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const lena = Client.as(server, 'lena');
    while ((await lena.post('/api/stems/request', { track: TRACK })).state !== 'done') {
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
    const page = await program.page('main');
    await signIn(page);
    await page.evaluate((track) => window.KavoronStudio?.open(track), TRACK);
    const ratios: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const { offset, time } = await measureCatchUp(page);
      ratios.push((offset - TOGETHER) / CORRECTION / time);
    }
    return [{ name: 'stems 100 ms apart are together again', ratio: median(ratios), limit: 1 / 1.5 }];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** Holds the voice back, and waits until it has caught up; times in seconds. */
function measureCatchUp(page: Page): Promise<{ offset: number; time: number }> {
  return page.evaluate(
    async ([offset, together]) => {
      const sound = window.KavoronStudio?._E.sound;
      if (sound?.mode !== 'stems') throw new Error('The studio has no stems');
      const { leader } = sound;
      const { audio } = sound.stems.vocals;
      while (leader.currentTime - audio.currentTime < offset) {
        // The studio plays it again whenever it looks.
        audio.pause();
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      const heldAt = audio.currentTime;
      void audio.play();
      while (audio.currentTime === heldAt) await new Promise((resolve) => setTimeout(resolve, 5));

      const startedAt = performance.now();
      const reached = leader.currentTime - audio.currentTime;
      while (leader.currentTime - audio.currentTime > together) {
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      return { offset: reached, time: (performance.now() - startedAt) / 1000 };
    },
    [OFFSET, TOGETHER] as const,
  );
}
