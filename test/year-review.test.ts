/*
 * Follows the year's story through a late answer, holding and moving on, sharing, and the end of
 * sharing. It is one long test on one program, because the link copied in the middle is fetched
 * again at the end, when it must no longer work.
 */
import { expect, it } from 'vitest';
import { launch } from './launch';

it("the year's story goes on by itself, waits while it is held, and is shared as long as its user wants", {
  timeout: 90_000,
}, async () => {
  const { page, server } = await launch({ as: 'lena' });
  const main = await page('main');
  await main.evaluate(() => {
    // Keeps the copied text on the page's body, where the test can read it without the system's
    // clipboard.
    Object.assign(navigator.clipboard, {
      async writeText(text: string) {
        document.body.dataset['copied'] = text;
      },
    });
  });
  const story = main.locator('#yearReview');
  const shown = () =>
    story
      .locator('.yr-slide')
      .evaluateAll((slides) => slides.findIndex((slide) => slide.classList.contains('on')));
  const open = async () => {
    await main.evaluate(() => window.KavoronSettings?.open('account'));
    await main.locator('#wrappedCard').getByRole('button').click();
    await main.getByRole('button', { name: 'Als Story ansehen und teilen' }).click();
    await story.waitFor();
  };
  // Twelve steps are meant to reach the end from any slide, so a story of more than 13 slides
  // needs more.
  const goToEnd = () =>
    main.evaluate(() => {
      for (let step = 0; step < 12; step++)
        window.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight' }));
    });

  // Until the story comes the user sees that it does, and may go on to something else.
  const answers = server.fault('GET /api/wrapped', { delay: 2000 });
  await open();
  await story.getByText('Lädt').waitFor();
  // Waits from before Escape on, so that the answer can't slip by. The short pause after it gives
  // the page time to open the story wrongly.
  const late = main.waitForResponse(/\/api\/wrapped/);
  await main.keyboard.press('Escape');
  await late;
  await main.waitForTimeout(200);
  expect(await story.count()).toBe(0);
  answers();

  await open();
  const box = await story.locator('.yr-card').boundingBox();
  if (!box) throw new Error('The story has no card');
  const clocks = () =>
    story
      .locator('.yr-bars i')
      .evaluateAll((bars) => bars.flatMap((bar) => bar.getAnimations().map((each) => each.playState)));
  await main.mouse.move(box.x + box.width * 0.8, box.y + box.height / 2);
  await main.mouse.down();
  // A single entry also shows that just one bar has an animation.
  await expect.poll(clocks).toEqual(['paused']);
  const before = await shown();
  await main.waitForTimeout(500);
  await main.mouse.up();
  await expect.poll(clocks).toEqual(['running']);
  expect(await shown()).toBe(before);
  await expect.poll(shown, { timeout: 12_000 }).toBe(before + 1);

  await goToEnd();
  await story.getByRole('button', { name: 'Teilen' }).click();
  const copied = () => main.evaluate(() => document.body.dataset['copied'] ?? '');
  await expect.poll(copied).toContain('/wrapped/');
  const link = await copied();
  const status = async () => (await fetch(link)).status;
  expect(await status()).toBe(200);
  await main.keyboard.press('Escape');
  await story.waitFor({ state: 'detached' });

  await open();
  await goToEnd();
  const end = story.getByRole('button', { name: 'Teilen beenden' });
  const lift = server.fault('POST /api/wrapped/unshare', { status: 503 });
  await end.click();
  await main.locator('#toastBanner.show').waitFor();
  // The failed request must not be reported as done, and the button has to stay for another try.
  expect([await main.getByText('Teilen beendet').count(), await end.count()]).toEqual([0, 1]);
  lift();
  await end.click();
  await main.getByText('Teilen beendet').waitFor();
  expect([await end.count(), await status()]).toEqual([0, 404]);
});
