import { expect, it } from 'vitest';
import { launch, signIn } from './launch';

it('moves no song while a slow server fills the shelves, and plays with the keyboard alone', async () => {
  const { server, page } = await launch();
  const main = await page('main');
  await main.setViewportSize({ width: 1280, height: 820 });
  server.fault('GET /api/playlists', { delay: 3000 });
  server.fault('GET /api/plays/recent', { delay: 2500 });
  await signIn(main);
  // How far songs moved, as shares of the window; less than this is a picture that settles.
  const moved = await main.evaluateHandle(() => {
    const shares: number[] = [];
    new PerformanceObserver((list) => {
      for (const { value } of list.getEntries() as (PerformanceEntry & { value: number })[]) {
        if (value > 0.001) shares.push(value);
      }
    }).observe({ type: 'layout-shift' });
    return shares;
  });
  expect(await main.locator('#homePlaylists .skeleton').count()).toBeGreaterThan(0);
  await main.locator('#homePlaylists [data-pl]').first().waitFor();
  await main.locator('#homeRecent [data-name]').first().waitFor();
  await main.waitForTimeout(200);
  expect(await moved.jsonValue()).toEqual([]);

  await main.locator('#homePlaylists [tabindex="0"]').focus();
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowRight']) await main.keyboard.press(key);
  const song = await main.locator('#homeRecent .row-title').nth(1).textContent();
  await main.keyboard.press('Enter');
  await expect.poll(() => main.locator('#dtbTitle').textContent()).toContain(song);
  await main.locator('#homeRecent .tile.playing', { hasText: song ?? '' }).waitFor();
});
