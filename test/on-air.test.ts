import { expect, it } from 'vitest';
import { followedBy } from '../dev/server/live/djs';
import { startObs } from '../dev/server/live/obs';
import { launch } from './launch';

it('shows a followed DJ who goes live, and says so', async () => {
  const { page, server } = await launch({ as: 'lena' });
  const [lena, emil] = ['lena', 'emil'].map((name) => server.world.account(name));
  if (!lena || !emil) throw new Error('Somebody is missing');
  followedBy(lena).add(emil.id);
  const main = await page('main');
  const tab = main.locator('.tab-btn[data-view="onair"]');
  await tab.click();
  const followed = main.locator('#oaFollowing .tile', { hasText: 'Emil' });
  await followed.click();
  const profile = main.locator('.oa-profile');
  await profile.getByRole('button', { name: '✓ Gefolgt' }).waitFor();
  expect(await profile.getByRole('button', { name: 'Zuschauen' }).count()).toBe(0);
  await main.keyboard.press('Escape');

  startObs(emil);
  await tab.click();
  await main.locator('.oa-notice', { hasText: 'Emil' }).getByText('ist jetzt live').waitFor();
  await main.locator('#oaLive .tile', { hasText: 'Live mit OBS' }).waitFor();
});
