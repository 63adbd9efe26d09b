/** Opens the administrators' area as one of them does. */
import type { Page } from 'playwright-core';
import type { PracticeServer } from '../dev/server/server';

/** The code that was sent last, as the practice server shows it. */
async function sentCode({ address }: Pick<PracticeServer, 'address'>): Promise<string> {
  const page = await (await fetch(`${address}/practice`)).text();
  return [...page.matchAll(/Dein Code: (\d{6})/g)].at(-1)?.[1] ?? '';
}

export async function unlockAdminArea(main: Page, server: Pick<PracticeServer, 'address'>): Promise<void> {
  await main.waitForFunction(() => window.KavoronAdmin?.isAdmin);
  await main.evaluate(() => window.KavoronAdmin?.open());
  await main.getByRole('button', { name: 'Code per E-Mail senden' }).click();
  // It comes with the answer, when the code is there.
  await main.locator('#admCode').waitFor();
  await main.locator('#admCode').fill(await sentCode(server));
  await main.getByRole('tab', { name: 'Übersicht', exact: true }).waitFor();
}
