/*
 * Starts the program and talks to its overlay server over HTTP, as streaming software would: the
 * port comes from the page's config, the song from a JSON answer and the cover from a path in that
 * answer. The second test holds the port with a server of its own and checks that the program
 * still comes up.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { launch, playFirstSong } from './launch';

it('gives streaming software the song that plays, with its cover', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  await playFirstSong(main);
  const port = await main.evaluate(() => window.KavoronConfig?.overlayPort);
  const nowPlaying = async () => (await fetch(`http://127.0.0.1:${port}/api/nowplaying`)).json();
  await expect.poll(nowPlaying).toMatchObject({ ok: true, playing: true, title: expect.any(String) });
  const { art_url } = await nowPlaying();
  const cover = await fetch(`http://127.0.0.1:${port}${art_url}`);
  expect([cover.status, cover.headers.get('content-type')]).toEqual([200, expect.stringMatching(/^image\//)]);
});

it("runs on when the overlay server's port is taken", async () => {
  const other = createServer((_, response) => response.end('other'));
  // Port 0 lets the system pick a free port, which is read back below.
  await new Promise<void>((resolve) => other.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void other.close());
  const { port } = other.address() as AddressInfo;
  const { page } = await launch({ as: 'lena', env: { KAVORON_OVERLAY_PORT: String(port) } });
  const main = await page('main');
  expect(await main.evaluate(() => window.DesktopBridge?.overlayClientCount())).toBe(0);
});
