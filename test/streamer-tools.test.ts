import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { launch } from './launch';

it('shows a streamer the wishes, plays the accepted one, and gives streaming software the song', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  const tab = main.locator('.tab-btn[data-view="streaming"]');
  expect(await tab.isVisible()).toBe(false);
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.getByRole('tab', { name: 'Community' }).click();
  await main.getByRole('switch', { name: 'Streamer-Modus' }).click();
  const address = await main.locator('#streamerOverlayUrl').textContent();
  await main.keyboard.press('Escape');

  await tab.click();
  await main.getByRole('textbox', { name: 'Test-Wunsch' }).fill('Treppenhauslicht');
  await main.keyboard.press('Enter');
  const wish = main.locator('#smRequests > li', { hasText: 'Tilda Quarzberg' });
  await wish.getByText('Bereit').waitFor();
  await wish.getByRole('button', { name: 'Als Nächstes spielen' }).click();
  await main.locator('#smHistoryTitle', { hasText: '(1)' }).waitFor();
  expect(await main.locator('#smRequests > li').count()).toBe(0);

  const overlay = (path: string) => fetch(new URL(path, address ?? ''));
  const nowPlaying = async () => (await overlay('/api/nowplaying')).json();
  await expect.poll(nowPlaying).toMatchObject({ playing: true, title: 'Treppenhauslicht' });
  const cover = await overlay((await nowPlaying()).art_url);
  expect(cover.headers.get('content-type')).toMatch(/^image\//);

  const { body } = await overlay('/api/events');
  let heard = '';
  for await (const text of body?.pipeThrough(new TextDecoderStream()) ?? []) {
    heard += text;
    if (heard.includes('"now_by":"Test"')) break;
  }
  expect(heard).toContain('event: ev');

  await main.locator('#streamerModeToggle').evaluate((element: HTMLElement) => element.click());
  await expect.poll(() => tab.isVisible()).toBe(false);
  await expect.poll(() => main.locator('#view-download').getAttribute('class')).toContain('active');
});

it("runs on when the overlay server's port is taken", async () => {
  const other = createServer((_, response) => response.end('other'));
  await new Promise<void>((resolve) => other.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void other.close());
  const { port } = other.address() as AddressInfo;
  const { page } = await launch({ as: 'lena', env: { KAVORON_OVERLAY_PORT: String(port) } });
  const main = await page('main');
  expect(await main.evaluate(() => window.DesktopBridge?.overlayClientCount())).toBe(0);
});
