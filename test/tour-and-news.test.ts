/*
 * Drives two journeys of people who are new to the program. In the first, a tour takes the keys
 * and clicks, resumes at its step after a reload and gives way to the news, which stay away once
 * read until an older version is noted as seen. In the second, a launch argument with a jam's code
 * brings the user into that jam, and changes of language, leaving and another account follow one
 * another on the same page.
 */
import { expect, it } from 'vitest';
import { jams } from '../dev/server/people/jams';
import { launch, launchServer, signIn } from './launch';

it('leads a new user through the window once, and tells once what a version brings', async () => {
  const { page } = await launch({ server: { accounts: ['lena'] }, greets: true });
  const main = await page('main');
  const { keyboard } = main;
  const step = main.locator('.kt-count');
  const news = main.locator('.wn-bg.show');
  await signIn(main);

  await step.waitFor();
  // From step 1, Enter and two right arrows lead to step 4 and the left arrow back to 3; Ctrl+K
  // must not open the search meanwhile.
  for (const key of ['Enter', 'ArrowRight', 'ArrowRight', 'ArrowLeft', 'Control+K'])
    await keyboard.press(key);
  expect(await main.locator('#ktTitle').textContent()).toBe('Suchen & Herunterladen');
  expect(await main.locator('#kavSearch.open').count()).toBe(0);
  // What it points at shows, and gets no click.
  await main.locator('#sidebarSearchBox').click({ force: true });
  expect(await main.locator('#ktTitle').textContent()).toBe('Lieblingssongs');

  await main.reload();
  await step.waitFor();
  expect(await step.textContent()).toMatch(/^Schritt 4 von /);
  await main.getByRole('button', { name: 'Überspringen' }).click();
  await step.waitFor({ state: 'detached' });

  // The news wait for their turn.
  await news.getByText('Was ist neu in').waitFor();
  await news.getByRole('button', { name: "Los geht's" }).click();
  await keyboard.press('Control+K');
  await main.locator('#ksInput:focus').waitFor();

  await main.reload();
  // That something doesn't come can't be waited for, hence a fixed time.
  await main.waitForTimeout(5000);
  expect(await main.locator('#kavTour, .wn-bg').count()).toBe(0);

  // They come before the thanks for streaming, which wait.
  await main.evaluate(() => {
    localStorage.setItem('kavoron_changelog_seen', '0.9.0');
    localStorage.removeItem('kavoron_danke_stream_v1_1');
  });
  await main.reload();
  await news.waitFor();
});

it('keeps newcomers in the jam they were invited to, whatever language they choose', async () => {
  const server = await launchServer({ accounts: ['lena', 'jonas', 'leer'] });
  const [jam] = jams(server.world).values();
  const { page } = await launch({ server, greets: true, args: [`kavoron://join/${jam?.code}`] });
  const main = await page('main');
  // A missing dot gives undefined, which counts as not in the jam.
  const isIn = () => main.evaluate(() => document.getElementById('jamNavDot')?.hidden === false);
  const restartIn = async (language: string, greeting: string) => {
    await main.locator(`[data-l="${language}"]`).click();
    await main.getByRole('button', { name: greeting }).first().waitFor();
  };
  const openPicker = () => main.evaluate(() => window.KavoronSettings?.open('language'));

  // Counts the news as read, so that they don't cover what is clicked below.
  await main.evaluate(() => localStorage.setItem('kavoron_changelog_seen', '999'));
  await signIn(main, 'lena');
  await restartIn('en', 'Liked songs');
  await main.locator('#jamNow').getByText('With Jonas').waitFor();
  await main.getByRole('button', { name: 'Skip' }).click();

  // Who has left stays away, and nobody is taken along.
  await main.locator('#jamNow').getByRole('button', { name: 'Leave' }).click();
  await openPicker();
  await restartIn('de', 'Lieblingssongs');
  // Gives a wrong return to the jam time to happen.
  await main.waitForTimeout(1000);
  expect(await isIn()).toBe(false);
  await main.locator('.tab-btn[data-view="jam"]').click();
  await main.locator('#jamSessions button').first().click();
  await expect.poll(isIn).toBe(true);
  await openPicker();
  // Without its token the page comes back signed out, so restartIn, which waits for a signed-in
  // user's button, can't be used here.
  await main.evaluate(() => localStorage.removeItem('kavoron_auth_token'));
  await main.locator('[data-l="en"]').click();
  await main.getByText('Sign in').first().waitFor();
  await signIn(main, 'leer');
  await main.waitForTimeout(1000);
  expect(await isIn()).toBe(false);
});
