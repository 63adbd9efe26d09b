import { expect, it } from 'vitest';
import { launch, playFirstSong } from './launch';

it('designs the overlay that streaming software shows, live', async () => {
  const { app, page } = await launch({ as: 'lena' });
  const main = await page('main');
  await main.evaluate(() => window.KavoronStreamStudio?.open());
  const preview = main.frameLocator('#ssFrame');
  await preview.getByText('VORSCHAU · DEMO-SONG').waitFor();
  await main.getByText('Kein OBS-Overlay verbunden').waitFor();

  const port = await main.evaluate(() => window.KavoronConfig?.overlayPort);
  await app.evaluate(
    ({ BrowserWindow }, address) => void new BrowserWindow({ show: false }).loadURL(address),
    `http://localhost:${port}/overlay`,
  );
  const overlay = await page('other');
  await main.getByText('Overlay verbunden', { exact: true }).waitFor();
  // Nothing plays, and only the preview makes something up.
  expect(await overlay.locator('#w.hidden').count()).toBe(1);

  await main.getByRole('button', { name: 'Minimal' }).click();
  await overlay.locator('#w.no-cover').waitFor({ state: 'attached' });
  await main.getByRole('button', { name: 'Inhalte' }).click();
  await main.getByRole('textbox', { name: 'Überschrift' }).fill('<b>Im Ohr</b>');
  await expect.poll(() => overlay.locator('#labelT').textContent()).toBe('<b>Im Ohr</b>');
  await expect.poll(() => preview.locator('#labelT').textContent()).toBe('<b>Im Ohr</b>');
  await main.keyboard.press('Escape');
  await expect.poll(() => main.evaluate(() => window.DesktopBridge?.overlayClientCount())).toBe(1);

  await playFirstSong(main);
  const song = await main.locator('#dtbTitle').textContent();
  await overlay.locator('#w:not(.hidden)').waitFor();
  expect(song).toContain(await overlay.locator('#title').textContent());
  // The music reaches it, and moves it.
  const level = () =>
    overlay
      .locator('#eq > i')
      .first()
      .evaluate((bar) => Number(/[\d.]+/.exec(bar.style.transform)?.[0]));
  await expect.poll(level).toBeGreaterThan(0.3);
});
