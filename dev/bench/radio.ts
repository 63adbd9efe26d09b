/** How long a station takes from the click to its sound, against a bare media element that plays the same stream. */
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import type { BenchRow } from './row';
import { bringHelper, compareTimeToSound, type Start } from './sound';

export async function benchRadio(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['leer'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'leer');
    // Has to come before the evaluate calls below, whose functions may call the helper within the
    // page.
    await bringHelper(page);
    await page.locator('[data-view="radio"]').click();
    await page.locator('#radioSearchResults .row', { hasText: 'Radio Flussufer' }).waitFor();
    await page.evaluate((address) => {
      const start: Start = {
        own: () => document.querySelector<HTMLElement>('#radioSearchResults .row')?.click(),
        bareAddress: () => address,
      };
      // This must be on the window before compareTimeToSound, whose preparePlayers reads it there.
      // Neither member uses the round: each one clicks the same row or loads the same address.
      Object.assign(window, { start });
    }, `${server.address}/api/radio/stations/fluss`);
    // The ratio is the bare element's median time over the program's: 300 ms against 400 ms gives
    // 0.75, which is above the limit of about 0.67.
    return [
      {
        name: 'station from a click to its sound, against a bare media element',
        ratio: await compareTimeToSound(page),
        limit: 1 / 1.5,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
