import { expect, it } from 'vitest';
import { launch } from './launch';

it('does what the pointer was meant to do in the smallest window, also with double clicks and while songs begin', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  const { mouse } = main;
  await main.setViewportSize({ width: 900, height: 580 });
  await main.locator('.tab-btn[data-view="library"]').click();
  const rows = main.locator('#libraryRows .row');
  const titles = () => rows.locator('.row-title').allTextContents();
  const place = async () => {
    const { x = 0, y = 0 } = (await rows.nth(2).boundingBox()) ?? {};
    return { x, y };
  };
  const secondClick = async () => {
    await mouse.down({ clickCount: 2 });
    await mouse.up({ clickCount: 2 });
  };
  const played = () => main.locator('#dtbTitle > b').textContent();

  // The queue docks in the place of the row's right half, where the second click finds another song.
  await rows.nth(5).waitFor();
  const [first = '', , third = '', fourth = '', ...others] = await titles();
  const { x, y } = await place();
  await mouse.click(x + 500, y + 28);
  await main.locator('#queuePanel .qrow.current').waitFor();
  await secondClick();
  await main.locator('#dtbTimeCurrent', { hasNotText: '0:00' }).waitFor({ state: 'attached' });
  expect([await place(), await played()]).toEqual([{ x, y }, third]);

  // Unliking takes the row away, and the next one's heart lies there.
  await rows.nth(1).locator('[data-click^="toggle-favorite"]').click();
  await expect.poll(titles).toEqual([first, third, fourth, ...others]);
  await secondClick();

  // The song of this very row begins while its heart is pressed.
  await rows.nth(2).click();
  await rows.nth(2).locator('[data-click^="toggle-favorite"]').hover();
  await mouse.down();
  await main.locator('#queuePanel .qrow.current', { hasText: fourth }).waitFor();
  await main.locator('#dtbTimeCurrent', { hasNotText: '0:00' }).waitFor({ state: 'attached' });
  await mouse.up();
  await expect.poll(titles).toEqual([first, third, ...others]);
  expect(await played()).toBe(fourth);

  // A hand that isn't quite still drags no picture away.
  await main.locator('.tab-btn[data-view="onair"]').click();
  const picture = main.locator('#view-onair .oa-dj[data-click^="watch"] img').first();
  await picture.hover();
  const { x: left = 0, y: top = 0 } = (await picture.boundingBox()) ?? {};
  await mouse.move(left + 30, top + 30);
  await mouse.down();
  await mouse.move(left + 39, top + 33, { steps: 3 });
  await mouse.up();
  await main.locator('#oaWatch').waitFor();
});
