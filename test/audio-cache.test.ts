import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { launch } from './launch';

/** Plays the address and seeks; completes with the length of the song once sound runs from there. */
const playAndSeek = (page: Page, address: string): Promise<number> =>
  page.evaluate(async (address) => {
    const audio = new Audio();
    audio.crossOrigin = 'anonymous';
    audio.muted = true;
    audio.src = address;
    await audio.play();
    audio.currentTime = audio.duration / 2;
    const middle = audio.duration / 2;
    while (audio.currentTime <= middle) await new Promise((resolve) => setTimeout(resolve, 20));
    audio.pause();
    audio.removeAttribute('src');
    return audio.duration;
  }, address);

test('a song plays from the server at once, and later without the server', async () => {
  const { server, ...program } = await launch();
  const page = await program.page('main');
  await page.waitForFunction(() => 'DesktopBridge' in window);
  const account = server.world.account('lena');
  const [name] = account?.music.library.keys() ?? [];
  if (!account || !name) throw new Error('The practice server has no song.');
  const path = `kavoron-media://track/${account.id}/${encodeURIComponent(name)}`;
  const info = () => page.evaluate(() => window.DesktopBridge?.mediaCacheInfo());

  const duration = await playAndSeek(page, `${path}?token=${server.world.signIn(account)}`);
  await expect.poll(info, { timeout: 10_000 }).toMatchObject({ count: 1 });

  await server.stop();
  expect(await playAndSeek(page, path)).toBe(duration);
  await page.evaluate(() => window.DesktopBridge?.clearMediaCache());
  expect(await info()).toEqual({ count: 0, bytes: 0 });
  const status = await page.evaluate(async (address) => (await fetch(address)).status, path);
  expect(status).toBe(502);
});

test('covers are asked for once, missing ones again', async () => {
  const { server, ...program } = await launch();
  const page = await program.page('main');
  const cacheControl = (path: string) =>
    page.evaluate(
      async (address) => (await fetch(address)).headers.get('Cache-Control'),
      server.address + path,
    );
  const account = server.world.account('lena');
  const [name = ''] = account?.music.library.keys() ?? [];
  const token = account ? server.world.signIn(account) : '';
  const cover = `/api/library/art/${encodeURIComponent(name)}?s=64&token=${token}`;
  expect(await cacheControl(cover)).toBe('public, max-age=2592000');
  expect(await cacheControl('/api/library/art/nothing')).toBeNull();
});
