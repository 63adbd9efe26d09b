import { afterAll, expect, it } from 'vitest';
import { startObs, stopObs } from '../dev/server/live/obs';
import { launch, playFirstSong } from './launch';

const { page, server } = await launch({ as: 'lena' }, afterAll);
const main = await page('main');
const player = main.locator('.oa-player');
const video = player.locator('video');

/** Waits until the picture has moved on by a second. */
async function seeMotion(): Promise<void> {
  const from = await video.evaluate((element: HTMLVideoElement) => element.currentTime);
  await expect
    .poll(() => video.evaluate((element: HTMLVideoElement) => element.currentTime), { timeout: 15_000 })
    .toBeGreaterThan(from + 1);
}

async function openTile(within: string, name: string): Promise<void> {
  await main.locator('.tab-btn[data-view="onair"]').click();
  await main.locator(`${within} .tile`, { hasText: name }).click();
}

it('shows a broadcast, takes it up again after an outage, and ends with it', async () => {
  const emil = server.world.account('emil');
  if (!emil) throw new Error('Emil is missing');
  startObs(emil);
  await openTile('#oaLive', 'Emil');
  await seeMotion();
  await player.locator('.oa-chat li').first().waitFor();
  await main.keyboard.press('Escape');
  await player.getByRole('button', { name: 'Groß' }).click();

  const lift = server.fault('GET /api/onair/hls/:dj/:file', { cut: true });
  await player.getByText('Puffert …').waitFor();
  lift();
  await seeMotion();
  stopObs(emil);
  await player.getByText('Danke fürs Zuschauen!').waitFor();
  await player.getByRole('button', { name: 'Zurück' }).last().click();
  expect(await player.count()).toBe(0);
});

it('goes on small with a recording, which makes room for music and takes it back', async () => {
  await openTile('#oaRecordings', 'Regen auf dem Dach');
  await seeMotion();
  await player.locator('.oa-tracks .row').nth(2).click();
  await seeMotion();
  await main.keyboard.press('Escape');
  await playFirstSong(main);
  await player.getByRole('button', { name: 'Abspielen' }).click();
  await seeMotion();
  await main.locator('#dtbPlayBtn[aria-label="Abspielen"]').waitFor();
  await player.getByRole('button', { name: 'Schließen' }).last().click();
});
