import type { Route } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { launch } from './launch';

const { page } = await launch({ server: { accounts: ['lena', 'jonas'] }, as: 'lena' }, afterAll);
const main = await page('main');

/** Starts the page anew as on a slow line; the result lets the rest of it come. */
async function startSlowly(): Promise<() => Promise<void>> {
  const held = new Promise<Route>((hold) => void main.route(/later-modules.*\.js/, hold, { times: 1 }));
  await main.reload();
  await main.locator('#authGate').waitFor({ state: 'hidden' });
  return async () => (await held).continue();
}

it('makes up for what the user has done before all features were there', async () => {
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

it.each([
  ['a listener', 'onair', 'Jetzt live', {}],
  [
    'a streamer and DJ',
    'onairmgr',
    'Kavoron-Musik',
    { kavoron_streamer_mode_shown: '1', kavoron_onair_manager: '1' },
  ],
])(
  'moves no tab of %s when the later features come, and shows the view that waits for one',
  async (_, view, content, switches) => {
    /** What the sidebar offers, and how far down. */
    const tabs = () =>
      main
        .locator('#sidebar > .tab-btn:visible')
        .evaluateAll((all) =>
          all.map((tab) => `${tab.querySelector('span')?.textContent} ${tab.getBoundingClientRect().top}`),
        );
    await main.evaluate((switches) => Object.assign(localStorage, switches), switches);
    const goOn = await startSlowly();
    const before = await tabs();
    await main.locator(`.tab-btn[data-view="${view}"]`).click();
    await main.locator('.view.active').getByText('Lädt …').waitFor();
    await goOn();
    await main.locator('.view.active').getByText(content).first().waitFor();
    expect(await tabs()).toEqual(before);
  },
);
