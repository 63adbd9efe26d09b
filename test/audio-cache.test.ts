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

test('a song and its cover come from the server at once, and later without the server', async () => {
  const { server, ...program } = await launch();
  const page = await program.page('main');
  await page.waitForFunction(() => 'DesktopBridge' in window);
  const account = server.world.account('lena');
  const [name] = account?.music.library.keys() ?? [];
  if (!account || !name) throw new Error('The practice server has no song.');
  const token = server.world.signIn(account);
  const loadCover = () =>
    page.evaluate(
      async (address) => {
        const cover = new Image();
        cover.src = address;
        await cover.decode();
        return cover.naturalWidth;
      },
      `${server.address}/api/library/art/${encodeURIComponent(name)}?s=64&token=${token}`,
    );
  const path = `kavoron-media://track/${account.id}/${encodeURIComponent(name)}`;
  const info = () => page.evaluate(() => window.DesktopBridge?.mediaCacheInfo());

  const duration = await playAndSeek(page, `${path}?token=${token}`);
  expect(await loadCover()).toBe(64);
  await expect.poll(info, { timeout: 10_000 }).toMatchObject({ count: 1 });

  await server.stop();
  // What the engine held in memory alone is gone then.
  await page.reload();
  expect(await playAndSeek(page, path)).toBe(duration);
  expect(await loadCover()).toBe(64);
  await page.evaluate(() => window.DesktopBridge?.clearMediaCache());
  expect(await info()).toEqual({ count: 0, bytes: 0 });
  const status = await page.evaluate(async (address) => (await fetch(address)).status, path);
  expect(status).toBe(502);
});
