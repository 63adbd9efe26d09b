import { expect, it } from 'vitest';
import { connections } from '../dev/server/outside/sign-in';
import { echosOf } from '../dev/server/routes/account/echo-routes';
import { launch, playFirstSong } from './launch';

it('links the Amazon account in a window of its own, and steers an Echo', { timeout: 120_000 }, async () => {
  const { app, page, server } = await launch({ as: 'lena', server: { accounts: ['lena'] } });
  const main = await page('main');
  const account = server.world.account('lena');
  if (!account) throw new Error('There is no lena');
  const [kitchen] = echosOf(account);

  await main.evaluate(() => {
    const inEnglish = (text: string) => text.replace('Bei Amazon anmelden', 'Sign in to Amazon');
    Object.assign(window.KavoronI18n ?? {}, { t: inEnglish });
    window.KavoronSettings?.open('account');
  });
  const opened = app.waitForEvent('window');
  await main.getByRole('button', { name: 'Amazon verbinden' }).click();
  const amazon = await opened;
  const agree = amazon.getByRole('button', { name: 'Zustimmen' });
  await agree.waitFor();
  const titles = await app.evaluate(({ BrowserWindow }) =>
    BrowserWindow.getAllWindows().map((window) => window.getTitle()),
  );
  expect(titles).toContain('Sign in to Amazon – Kavoron');
  // Nothing of the program is within Amazon's reach.
  expect(await amazon.evaluate(() => 'DesktopBridge' in window)).toBe(false);
  const place = () => navigator.permissions.query({ name: 'geolocation' }).then(({ state }) => state);
  expect(await amazon.evaluate(place)).toBe('denied');
  // A second press opens no second window.
  await main.locator('#amazonCard button').dispatchEvent('click');
  await agree.click();
  await main
    .locator('#toastBanner', { hasText: 'Amazon verbunden – 2 Echos gefunden' })
    .waitFor({ state: 'attached' });
  await main.getByText('Mit Amazon verbunden – 2 Echos: Küche, Bad.').waitFor();
  expect(connections(account).has('amazon')).toBe(true);
  const amazons = () => app.windows().filter((window) => window.url().includes('amazon')).length;
  await expect.poll(amazons).toBe(0);
  await main.keyboard.press('Escape');

  await playFirstSong(main);
  const song = await main.locator('#dtbTitle').textContent();
  await main.getByRole('button', { name: 'Geräte (Wiedergabe auf …)' }).click();
  await main.getByRole('button', { name: /^Küche Echo/ }).click();
  await expect.poll(() => kitchen?.player.playback.playing, { timeout: 20_000 }).toBe(true);
  expect(await main.locator('#dtbTitle').textContent()).toBe(song);
  // The copy moves lights and visualizers here.
  await main.waitForFunction(() => window.KavoronConnect?.shadowInfo()?.device === 'Küche');

  // Ten steps take the place of the slider.
  await main.locator('#dtbVolBtn').click();
  await main.getByRole('button', { name: 'Lautstärke 7' }).click();
  await expect.poll(() => kitchen?.player.volume, { timeout: 20_000 }).toBe(0.7);
});
