import { expect, it } from 'vitest';
import { launch, signIn } from './launch';

it('leads a new user through the window once, and tells once what a version brings', async () => {
  const { page } = await launch({ server: { accounts: ['lena'] }, greets: true });
  const main = await page('main');
  const { keyboard } = main;
  const step = main.locator('.kt-count');
  const news = main.locator('.wn-bg.show');
  await signIn(main);

  await step.waitFor();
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
