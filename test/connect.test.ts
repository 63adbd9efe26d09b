import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { phones } from '../dev/server/people/devices';
import { launch, launchServer, playFirstSong } from './launch';

const songIn = (page: Page) => page.locator('#dtbTitle b').textContent();
const lineIn = (page: Page) => page.locator('#dtbTitle ~ .connect-line');
const secondsIn = async (page: Page) => {
  const [minutes = 0, seconds = 0] = ((await page.locator('#dtbTimeCurrent').textContent()) ?? '')
    .split(':')
    .map(Number);
  return minutes * 60 + seconds;
};
const isSounding = (page: Page) =>
  page.getByRole('button', { name: 'Pause', exact: true }).first().isVisible();

async function moveTo(page: Page, device: string): Promise<void> {
  await page.locator('#dtbConnectBtn').click();
  await page.locator('#connectMenu .row', { hasText: device }).click();
}

it('moves the music between two programs and a phone, each of which steers the one that plays', {
  timeout: 120_000,
}, async () => {
  const server = await launchServer({ accounts: ['lena'] });
  const programs = await Promise.all([1, 2].map(() => launch({ server, as: 'lena' })));
  const [one, two] = await Promise.all(programs.map((program) => program.page('main')));
  const account = server.world.account('lena');
  const phone = account && phones(account)[0];
  if (!one || !two || !phone) throw new Error('A device is missing');

  // What plays on one shows on the other, whose buttons steer it.
  await playFirstSong(one);
  const song = await songIn(one);
  await lineIn(two).waitFor();
  expect(await songIn(two)).toBe(song);
  await two.locator('#dtbNextBtn').click();
  await expect.poll(() => songIn(one)).not.toBe(song);
  await expect.poll(async () => (await songIn(two)) === (await songIn(one))).toBe(true);
  await two.locator('#dtbPlayBtn').click();
  await expect.poll(() => isSounding(one)).toBe(false);
  await two.locator('#dtbPlayBtn').click();
  await expect.poll(() => isSounding(one)).toBe(true);

  // The phone goes on where the program was, with its queue.
  await one.evaluate(() => document.querySelector<HTMLElement>('#dtbSeek')?.focus());
  const [moved, second] = [await songIn(one), await secondsIn(one)];
  await moveTo(one, 'Lenas Handy');
  await expect.poll(() => phone.player.playback.playing).toBe(true);
  const { track_name, position_ms, queue } = phone.player.playback;
  expect(track_name).toContain(moved);
  expect(queue.length).toBeGreaterThan(3);
  expect(position_ms / 1000).toBeGreaterThanOrEqual(second);
  expect(position_ms / 1000).toBeLessThan(second + 15);

  // Back to a program, and the phone falls silent.
  await moveTo(one, 'Dieser PC');
  await expect.poll(() => phone.player.playback.playing).toBe(false);
  await expect.poll(() => isSounding(one)).toBe(true);
  expect(await songIn(one)).toBe(moved);
  expect(await lineIn(one).isVisible()).toBe(false);
});

it('reports to the server without asking for its leave each time', async () => {
  const { page } = await launch({ as: 'lena' });
  const main = await page('main');
  const session = await main.context().newCDPSession(main);
  const asked: string[] = [];
  session.on('Network.requestWillBeSent', ({ request }) => {
    if (request.url.endsWith('/api/connect/heartbeat')) asked.push(request.method);
  });
  await session.send('Network.enable');
  await expect.poll(() => asked.filter((method) => method === 'POST').length).toBe(3);
  expect(asked.filter((method) => method === 'OPTIONS').length).toBeLessThan(2);
});
