import { expect, it } from 'vitest';
import { launch, signIn } from './launch';

it('is walked by keyboard, and opens where it was last', async () => {
  const { page } = await launch({ server: { accounts: ['lena'] } });
  const main = await page('main');
  await signIn(main);
  const settings = main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' });
  const heading = () => main.locator('.st-page.on > .st-h').textContent();

  await settings.click();
  expect(await heading()).toBe('Account');
  for (const next of ['Freunde', 'Design']) {
    await main.keyboard.press('ArrowDown');
    expect(await heading()).toBe(next);
  }
  // Into the page, past the studio and twelve palettes to the second theme
  const steps = (key: string): string[] => Array(15).fill(key);
  for (const key of [...steps('Tab'), 'Enter']) await main.keyboard.press(key);
  expect(await main.locator('html').getAttribute('data-theme')).toBe('light');

  // Back to the list, and on to its end
  for (const key of [...steps('Shift+Tab'), 'End']) await main.keyboard.press(key);
  await main.locator('#mediaCacheSize', { hasText: /^\d+ Titel/ }).waitFor();
  await main.keyboard.press('Escape');
  await main.locator('#settingsPanel').waitFor({ state: 'hidden' });

  await main.reload();
  await main.locator('#authGate').waitFor({ state: 'hidden' });
  await settings.click();
  expect(await heading()).toBe('Über Kavoron');
});
