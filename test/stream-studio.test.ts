import { expect, it } from 'vitest';
import { launch, playFirstSong } from './launch';

it('designs the overlay that streaming software shows, live', async () => {
  const { app, page } = await launch({ as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  const port = await main.evaluate(() => window.KavoronConfig?.overlayPort);
  await app.evaluate(
    ({ BrowserWindow }, address) => void new BrowserWindow({ show: false }).loadURL(address),
    `http://localhost:${port}/overlay`,
  );
  const overlay = await page('other');
  await overlay.locator('#w:not(.hidden)').waitFor();
  expect(await main.locator('#dtbTitle').textContent()).toContain(
    await overlay.locator('#title').textContent(),
  );
  // The music reaches it, and moves it.
  await overlay.waitForFunction(() => {
    const bars = [...document.querySelectorAll<HTMLElement>('#eq > i')];
    return bars.some(({ style }) => Number(/[\d.]+/.exec(style.transform)?.[0]) > 0.3);
  });

  await main.evaluate(() => window.KavoronStreamStudio?.open('content'));
  await main.getByRole('textbox', { name: 'Überschrift' }).fill('<b>Im Ohr</b>');
  const preview = main.frameLocator('#ssFrame');
  for (const shown of [overlay, preview]) {
    await shown.locator('#labelT', { hasText: '<b>Im Ohr</b>' }).waitFor();
  }
  // The preview isn't counted.
  await main.getByText('Overlay verbunden', { exact: true }).waitFor();
});
