import type { Route } from 'playwright-core';
import { expect, it } from 'vitest';
import { launch } from './launch';

it('makes up for what the user has done before all features were there', async () => {
  const { page } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' });
  const main = await page('main');
  /** Starts the page anew as on a slow line; the result lets the rest of it come. */
  async function startSlowly(): Promise<() => Promise<void>> {
    const held = new Promise<Route>((hold) => void main.route(/later-modules.*\.js/, hold, { times: 1 }));
    await main.reload();
    await main.locator('#authGate').waitFor({ state: 'hidden' });
    return async () => (await held).continue();
  }
  const goOn = await startSlowly();
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  expect(await main.locator('#importCard').count()).toBe(0);
  await goOn();
  await main.locator('#importCard').getByText('Mit Spotify anmelden').waitFor();

  const goOnAgain = await startSlowly();
  await main.locator('#kavFriends').getByRole('button', { name: 'Chats' }).click();
  await goOnAgain();
  await main.locator('#chatList').getByText('Jonas').waitFor();

  const goOnOnceMore = await startSlowly();
  await main.evaluate(() => window.KavoronDesignStudio?.open('wall'));
  await main.locator('#designStudio .ds-wall').waitFor({ state: 'attached' });
  await goOnOnceMore();
  await main.locator('#designStudio').getByText('Eigenes Bild / Video').waitFor();
});
