/** Cues and loops as they are used: on the seek bar, by keys, and while the song plays. */
import { expect, test } from 'vitest';
import { launch, playFirstSong } from './launch';

test('marks on the seek bar jump and go, and a loop holds the song', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  const marks = main.locator('#dtbSeek .cue-mark');
  const secondsOf = async (id: string) => {
    const [minutes = 0, seconds = 0] = (await main.locator(id).innerText()).split(':').map(Number);
    return 60 * minutes + seconds;
  };
  const position = () => secondsOf('#dtbTimeCurrent');
  const end = await secondsOf('#dtbTimeTotal');
  const title = await main.locator('#dtbTitle').innerText();

  await main.evaluate((end) => {
    window.KavoronHotCues?.setCue(0, 60);
    window.KavoronHotCues?.setCue(1, end - 8);
  }, end);
  await marks.first().click();
  await expect.poll(position).toBeGreaterThanOrEqual(60);
  expect(await position()).toBeLessThan(70);

  // Without the loop, the next song would begin by now. Both keys come at once: between them its mix could begin.
  await main.evaluate(() => {
    for (const code of ['Digit2', 'KeyL'])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { code, bubbles: true }));
  });
  await main.waitForTimeout(10_000);
  expect(await main.locator('#dtbTitle').innerText()).toBe(title);
  expect(await position()).toBeGreaterThanOrEqual(end - 9);

  await main.keyboard.press('1');
  await expect.poll(position).toBeLessThan(70);
  expect(await main.locator('#dtbSeek .loop-band').count()).toBe(0);
  await marks.last().click({ button: 'right' });
  expect(await marks.count()).toBe(1);
  expect(await position()).toBeLessThan(80);
});
