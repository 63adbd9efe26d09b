import type { Page } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { launch, playFirstSong, signIn } from './launch';

const PATIENCE = { timeout: 20_000 };

/** The share of a seek bar that is filled, and the time beside it in seconds. */
function progress(page: Page): Promise<{ fill: number; seconds: number; length: number }> {
  return page.evaluate(() => {
    const secondsIn = (id: string) => {
      const [minutes = 0, seconds = 0] = (document.getElementById(id)?.textContent ?? '')
        .split(':')
        .map(Number);
      return minutes * 60 + seconds;
    };
    const fill = document.getElementById('dtbSeekFill');
    return {
      fill: (fill?.getBoundingClientRect().width ?? 0) / (fill?.parentElement?.clientWidth ?? 1),
      seconds: secondsIn('dtbTimeCurrent'),
      length: secondsIn('dtbTimeTotal'),
    };
  });
}

const { page } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await page('main');
await playFirstSong(main);

it('plays from the library, and its seek bar runs with the music and seeks', async () => {
  // Nobody writes the width of a running fill, so it moves also between two looks at the player.
  const widths = await main.evaluate(async () => {
    const fill = document.getElementById('dtbSeekFill');
    const seen: number[] = [];
    for (const end = performance.now() + 3000; performance.now() < end; ) {
      await new Promise(requestAnimationFrame);
      seen.push(fill?.getBoundingClientRect().width ?? 0);
    }
    return seen;
  });
  expect(widths).toEqual(widths.toSorted((a, b) => a - b));
  expect(widths.at(-1)).toBeGreaterThan(widths[0] ?? 0);

  const box = await main.locator('#dtbSeek').boundingBox();
  if (!box) throw new Error('There is no seek bar');
  await main.mouse.move(box.x + box.width * 0.2, box.y + box.height / 2);
  await main.mouse.down();
  await main.mouse.move(box.x + box.width * 0.5, box.y + box.height / 2);
  await main.waitForTimeout(700);
  expect((await progress(main)).fill).toBeCloseTo(0.5, 2);
  await main.mouse.up();
  await expect
    .poll(async () => {
      const { seconds, length } = await progress(main);
      return Math.abs(seconds - length / 2);
    }, PATIENCE)
    .toBeLessThan(3);
});

it('shows that a song loads, and plays it by itself as soon as the server is back', async () => {
  const { page, server } = await launch({ server: { accounts: ['lena'] } });
  const main = await page('main');
  await signIn(main);
  await main.locator('[data-view="library"]').click();
  const lift = server.fault('GET /api/library/file/:name', { status: 503 });
  await main.locator('#view-library .row').first().click();
  await main.locator('.toast.show', { hasText: 'Der Server antwortet nicht' }).waitFor();
  expect(await main.locator('#dtbTimeTotal').textContent()).toBe('–:––');
  // A song that is chosen late in an outage is waited for just as long.
  await main.locator('#view-library .row').nth(1).click();
  const title = (await main.locator('#view-library .row-title').nth(1).textContent()) ?? '';
  await main.locator('#dtbPlayBtn[aria-busy="true"]').waitFor();
  lift();
  await expect.poll(async () => (await progress(main)).seconds, PATIENCE).toBeGreaterThan(0);
  expect(await main.locator('#dtbTitle').textContent()).toContain(title);
  await main.locator('#dtbPlayBtn[aria-busy="false"]').waitFor();
});

it('puts a dragged track of the queue where it is dropped', async () => {
  const titles = () => main.locator('.qrow b').allTextContents();
  await expect.poll(titles, PATIENCE).toHaveLength(12);
  const [first, second, third, fourth, ...others] = await titles();

  await main.locator('.qrow').nth(3).hover();
  const handle = await main.locator('.qrow-handle').nth(3).boundingBox();
  const target = await main.locator('.qrow').nth(1).boundingBox();
  if (!handle || !target) throw new Error('The queue has no rows');
  await main.mouse.move(handle.x + 5, handle.y + 5);
  await main.mouse.down();
  await main.mouse.move(handle.x + 5, target.y + 10, { steps: 4 });
  await main.mouse.up();
  expect(await titles()).toEqual([first, fourth, second, third, ...others]);
});

it('lets the computer rest while the fullscreen player shows a paused song', async () => {
  await main.locator('#fsThemePicker [data-v="ring"]').dispatchEvent('click');
  await main.evaluate(() => window.KavoronWallpaper?.apply({ on: true }));
  await main.evaluate(() => {
    const ask = window.requestAnimationFrame;
    let isDrawing = false;
    window.requestAnimationFrame = (draw) => {
      performance.mark('frame');
      // Whatever moves smoothly asks for each frame while it draws the one before, on a slow machine too.
      if (isDrawing) performance.mark('smooth frame');
      return ask((now) => {
        isDrawing = true;
        draw(now);
        isDrawing = false;
      });
    };
  });
  const ofASecond = async (mark: string) => {
    await main.evaluate(() => performance.clearMarks());
    await main.waitForTimeout(1000);
    return main.evaluate((name) => performance.getEntriesByName(name).length, mark);
  };
  await main.locator('#dtbTitle').click();
  await expect.poll(() => ofASecond('smooth frame'), PATIENCE).toBeGreaterThan(0);
  await main.locator('#fsPlayBtn').click();
  await expect.poll(() => ofASecond('frame'), PATIENCE).toBeLessThan(20);
});
