import { expect, it } from 'vitest';
import { launch, launchServer, signIn } from './launch';

it('plays what was found by keyboard alone, with similar songs behind it, and remembers the search', async () => {
  const program = await launch({ server: { accounts: ['lena'] } });
  const page = await program.page('main');
  await signIn(page);
  const field = page.locator('#ksInput');
  const current = page.locator('.qrow.current');

  await page.keyboard.press('Control+K');
  await page.keyboard.type('salz');
  await page.locator('.ks-top-title', { hasText: 'Salz auf den Scheiben' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => current.textContent()).toContain('Salz auf den Scheiben');
  await expect.poll(() => page.evaluate(() => document.querySelectorAll('.qrow').length)).toBeGreaterThan(5);
  await field.waitFor({ state: 'hidden' });

  // Its own songs, on the last tab
  await page.keyboard.press('Control+F');
  await page.keyboard.type('tilda');
  await page.keyboard.press('Shift+Tab');
  await page.locator('#ksBody', { hasText: 'In Bibliothek' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect.poll(() => current.textContent()).toContain('Treppenhauslicht');

  await page.locator('#sidebarSearchBox').click();
  await field.fill('');
  await page.locator('#ksBody', { hasText: 'Zuletzt gesucht' }).waitFor();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  expect(await field.inputValue()).toBe('tilda');
  await page.keyboard.press('Escape');
  await field.waitFor({ state: 'hidden' });
});

it('asks the public interface for previews', async () => {
  const server = await launchServer();
  const program = await launch({ server, env: { KAVORON_PREVIEWS: `${server.address}/api/public` } });
  const page = await program.page('main');
  const song = { id: '', artist: 'Tilda Quarzberg', title: 'Treppenhauslicht (Live)' };
  const answer = await page.evaluate((song) => window.DesktopBridge?.songPreview(song), song);
  expect(answer).toMatchObject({ ok: true, url: expect.stringContaining('/api/catalogue/preview/') });
});
