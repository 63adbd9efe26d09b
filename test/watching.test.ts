/*
 * Watches broadcasts and a recording in the on-air player, in one program that the tests share.
 * startObs and stopObs begin and end a broadcast on the server, and the tests tell playing from
 * waiting by the video's own position, through seeMotion or a time that stands still. As the
 * player lives on in the shared page, a test has to leave it closed for the next one.
 */
import { afterAll, expect, it, onTestFinished } from 'vitest';
import { startObs, stopObs } from '../dev/server/live/obs';
import { launch, playFirstSong } from './launch';

const { app, page, server } = await launch({ as: 'lena' }, afterAll);
const main = await page('main');
const player = main.locator('.oa-player');
const video = player.locator('video');

/** Waits until the picture has moved on by a second. */
async function seeMotion(): Promise<void> {
  // Measured from the present position, so it also proves movement after a pause or an outage.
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

it('waits where a DJ was cut off, and goes on with them', async () => {
  const emil = server.world.account('emil');
  if (!emil) throw new Error('Emil is missing');
  startObs(emil, { startedAt: Date.now() - 60_000 });
  // A second try, and the next test, find the player closed.
  onTestFinished(async () => {
    await main.unroute('**/live.m3u8');
    await main.evaluate(() => window.KavoronOnAir?.close?.());
    stopObs(emil);
  });
  await openTile('#oaLive', 'Emil');
  await seeMotion();
  // Nothing new comes in, so the server goes on listing what it has.
  let last: string | undefined;
  await main.route('**/live.m3u8', async (route) => {
    const response = await route.fetch();
    // The first list fetched is kept and handed out for later requests too, so the player plays
    // what it has and then runs dry.
    last ??= await response.text();
    await route.fulfill({ response, body: last });
  });
  const time = () => video.evaluate((element: HTMLVideoElement) => element.currentTime);
  await player.getByText('Puffert …').waitFor();
  // Read once the player buffers, so it's the end of what could be played.
  const end = await time();
  // Each press has the player look after the broadcast, which else takes four seconds.
  for (let press = 0; press < 6; press++) {
    // Waits until the press before has been dealt with.
    await player.locator('[data-click="follow"]:not(.busy)').click();
    await main.waitForTimeout(500);
    // Exact equality: a press must not jump back into what was already seen.
    expect(await time()).toBe(end);
  }
  await main.unroute('**/live.m3u8');
  await seeMotion();
  expect(await time()).toBeGreaterThan(end);
});

it('goes on small with a recording, which makes room for music and takes it back', async () => {
  await openTile('#oaRecordings', 'Regen auf dem Dach');
  await seeMotion();
  await player.locator('.oa-tracks .row').nth(2).click();
  await seeMotion();
  await main.keyboard.press('Escape');
  await playFirstSong(main);
  // It stands over the end of the queue, whose rows come out from beneath it.
  await app.evaluate(({ BrowserWindow }) => BrowserWindow.getAllWindows()[0]?.setContentSize(900, 580));
  // End moves the focus to the last row, the one that the player would cover.
  await main.locator('#queueList .qrow').first().press('End');
  const row = main.locator('#queueList .qrow:focus');
  const end = () => row.evaluate((element) => element.getBoundingClientRect().bottom);
  const top = () => player.evaluate((element) => element.getBoundingClientRect().top);
  // The row's bottom has to lie above the player's top, thus the list must have scrolled far
  // enough.
  await expect.poll(async () => (await end()) < (await top())).toBe(true);
  await player.getByRole('button', { name: 'Abspielen' }).click();
  await seeMotion();
  // The music's button offers to play again, so the recording has paused the song.
  await main.locator('#dtbPlayBtn[aria-label="Abspielen"]').waitFor();
  await player.getByRole('button', { name: 'Schließen' }).last().click();
});
