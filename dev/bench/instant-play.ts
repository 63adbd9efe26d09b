/** How long a found song takes from its start to its sound, against a bare media element that plays such a stream. */
import { signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import type { BenchRow } from './row';
import { bringHelper, compareTimeToSound, type Start } from './sound';

export async function benchInstantPlay(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['leer'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page, 'leer');
    await bringHelper(page);
    await page.evaluate(() => {
      // Read after the sign-in, which the stored token depends on, and encoded because it becomes
      // part of an address.
      const token = encodeURIComponent(localStorage.getItem('kavoron_auth_token') ?? '');
      const start: Start = {
        // Each round has its own title, and the two ways use different words, so no round asks for
        // a song that an earlier one has already requested. The promise is dropped: the start
        // doesn't wait for it.
        own: (round) => void window.KavoronSofort?.listen('', `Messung ${round}`),
        // Round 3 asks for "Vergleich%203.ytstream~": the space is encoded, the dot and the tilde
        // stay.
        bareAddress: (round) =>
          `kavoron-media://track/0/${encodeURIComponent(`Vergleich ${round}.ytstream~`)}?token=${token}`,
      };
      Object.assign(window, { start });
    });
    return [
      {
        name: 'found song to its sound, against a bare media element',
        ratio: await compareTimeToSound(page),
        limit: 1 / 2,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}
