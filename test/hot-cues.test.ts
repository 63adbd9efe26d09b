/** Cues and loops as they are used: on the seek bar, by keys, and while the song plays. */
import { expect, test } from 'vitest';
import { launch, playFirstSong } from './launch';

test('marks on the seek bar jump and go, and a loop holds the song', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  const marks = main.locator('#dtbSeek .cue-mark');
  const seconds = async () => {
    const [minutes = 0, rest = 0] = (await main.locator('#dtbTimeCurrent').innerText())
      .split(':')
      .map(Number);
    return 60 * minutes + rest;
  };

  await main.evaluate(() => {
    window.KavoronHotCues?.setCue(0, 60);
    window.KavoronHotCues?.setCue(1, 90);
  });
  await marks.first().click();
  await expect.poll(seconds).toBeGreaterThanOrEqual(60);
  expect(await seconds()).toBeLessThan(70);

  await main.keyboard.press('l');
  await main.keyboard.press('[');
  const loop = await main.evaluate(() => window.KavoronHotCues?.loop);
  expect(loop?.bars).toBe(2);
  await main.waitForTimeout(1000 * ((loop?.b ?? 0) - (loop?.a ?? 0)) + 1000);
  expect(await seconds()).toBeLessThan(loop?.b ?? 0);

  await main.keyboard.press('2');
  await expect.poll(seconds).toBeGreaterThanOrEqual(90);
  expect(await main.locator('#dtbSeek .loop-band').count()).toBe(0);
  await marks.first().click({ button: 'right' });
  expect(await marks.count()).toBe(1);
  expect(await seconds()).toBeGreaterThanOrEqual(90);
});
