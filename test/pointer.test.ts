import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { splitArtistTitle } from '../src/shared/track-name';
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

it('begins music once by a double click, wherever it begins', async () => {
  const { page, server } = await launch({ as: 'lena' });
  const main = await page('main');
  await main.evaluate(() => {
    const { src } = Object.getOwnPropertyDescriptors(HTMLMediaElement.prototype);
    Object.defineProperty(HTMLMediaElement.prototype, 'src', {
      ...src,
      set(address: string) {
        src.set?.call(this, address);
        document.body.dataset['begun'] = `${Number(document.body.dataset['begun'] ?? 0) + 1}`;
      },
    });
  });
  let beginnings = 0;
  const doubleClick = async (button: Locator) => {
    await button.dblclick();
    beginnings++;
    await expect.poll(() => main.locator('body').getAttribute('data-begun')).toBe(`${beginnings}`);
    // What the second click has begun would come a moment later.
    await main.waitForTimeout(400);
    expect(await main.locator('body').getAttribute('data-begun')).toBe(`${beginnings}`);
  };
  const buttons = (region: string) =>
    main.locator(`${region} :is([data-click^="play"], [data-click="shuffle"])`);

  await doubleClick(main.locator('#homePlaylists .tile .play-btn').nth(1));
  await main.locator('.tab-btn[data-view="library"]').click();
  await doubleClick(buttons('#libraryHead'));
  await main.locator('.tab-btn[data-view="playlists"]').click();
  await main.locator('#playlistsList [data-pl]').nth(1).click();
  for (const index of [0, 1]) await doubleClick(buttons('#playlistHead').nth(index));
  await main.keyboard.press('Control+K');
  const [song = ''] = server.world.account('lena')?.music.library.keys() ?? [];
  await main.keyboard.type(splitArtistTitle(song).artist);
  await main.locator('[data-kind="artist"]').first().click();
  for (const index of [0, 1]) await doubleClick(buttons('#artistActions').nth(index));
  await main.locator('#artistAlbums .tile').first().click();
  for (const index of [0, 1]) await doubleClick(buttons('#albumActions').nth(index));
});
