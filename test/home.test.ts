import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { launch, signIn } from './launch';

/** Collects how far something moved, as shares of the window; less than this is a picture that settles. */
const watchShifts = (main: Page) =>
  main.evaluateHandle(() => {
    const shares: number[] = [];
    new PerformanceObserver((list) => {
      for (const { value } of list.getEntries() as (PerformanceEntry & { value: number })[]) {
        if (value > 0.001) shares.push(value);
      }
    }).observe({ type: 'layout-shift' });
    return shares;
  });

it('moves no song while a slow server fills the shelves, and plays with the keyboard alone', async () => {
  const { server, page } = await launch();
  const main = await page('main');
  await main.setViewportSize({ width: 1280, height: 820 });
  server.fault('GET /api/foryou/feed', { delay: 1500 });
  server.fault('GET /api/playlists', { delay: 3000 });
  server.fault('GET /api/plays/recent', { delay: 2500 });
  await signIn(main);
  let moved = await watchShifts(main);
  const rows = main.locator('#fyShelves .row');
  await rows.first().waitFor();
  await main.locator('#homeRecent [data-name]').first().waitFor();
  await main.waitForTimeout(200);
  expect(await moved.jsonValue()).toEqual([]);

  // A greeting is the first line, or there is none.
  const greeting = main.locator('#homeGreeting');
  expect(await greeting.isVisible()).toBe(false);

  // Past the page's last stop lies what is closed.
  await main.locator('#homePlaylists [data-pl]').first().focus();
  for (let step = 0; step < 3; step++) await main.keyboard.press('Tab');

  await rows.first().focus();
  for (const key of ['ArrowDown', 'ArrowRight']) await main.keyboard.press(key);
  const song = await rows.nth(5).locator('.row-title').textContent();
  await main.keyboard.press('Enter');
  await expect.poll(() => main.locator('#dtbTitle').textContent()).toContain(song);
  await main
    .locator('#fyShelves .playing', { hasText: song ?? '' })
    .first()
    .waitFor();

  // A server without the feed has only the older shelves.
  server.fault('GET /api/foryou/feed', { missing: true });
  await main.reload();
  await main.locator('#fyShelves:empty').waitFor({ state: 'attached' });
  moved = await watchShifts(main);
  await main.locator('#homePlaylists [data-pl]').first().waitFor();
  await main.locator('#homeRecent [data-name]').first().waitFor();
  await main.waitForTimeout(200);
  expect([await moved.jsonValue(), await greeting.isVisible()]).toEqual([[], true]);
});
