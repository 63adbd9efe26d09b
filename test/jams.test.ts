/** Three programs on one server are in the same jam. */
import type { Page } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { jams } from '../dev/server/people/jams';
import { launch, launchServer, signIn } from './launch';

const PATIENCE = { timeout: 30_000 };

const server = await launchServer({ accounts: ['lena', 'jonas', 'mira'] }, afterAll);

async function startAs(name: string) {
  const program = await launch({ server }, afterAll);
  const page = await program.page('main');
  await page.evaluate(() => {
    const { play } = HTMLMediaElement.prototype;
    HTMLMediaElement.prototype.play = function () {
      Object.assign(window, { sound: this });
      return play.call(this);
    };
  });
  await signIn(page, name);
  await page.locator('.tab-btn[data-view="jam"]').click();
  return { ...program, main: page };
}

const [lena, jonas, mira] = await Promise.all([startAs('lena'), startAs('jonas'), startAs('mira')]);
const everybody = [lena.main, jonas.main, mira.main];

/** The id of the track that sounds; undefined while none does. */
const heard = (page: Page) =>
  page.evaluate(() => {
    const sound: HTMLAudioElement | undefined = Reflect.get(window, 'sound');
    const sounds = sound && !sound.paused && sound.currentTime > 0 && sound.readyState > 2;
    return sounds ? /track_id=(\d+)/.exec(sound.src)?.[1] : undefined;
  });
const heardByAll = () => Promise.all(everybody.map(heard));

/** By the machine's clock: who hears the same moment names the same time. */
const startOfSong = (page: Page) =>
  page.evaluate(async () => {
    const sound: HTMLAudioElement = Reflect.get(window, 'sound');
    const times: number[] = [];
    while (times.length < 11) {
      times.push(Date.now() - sound.currentTime * 1000);
      await new Promise((resolve) => setTimeout(resolve, 80));
    }
    return times.toSorted((a, b) => a - b)[5] ?? Number.NaN;
  });

async function distance(): Promise<number> {
  const starts = await Promise.all(everybody.map(startOfSong));
  return Math.max(...starts) - Math.min(...starts);
}

const press = (page: Page, action: string) => page.locator(`#jamNow [data-click="${action}"]`).click();

it('leads by code and by link into the same moment of the same song', { timeout: 180_000 }, async () => {
  await lena.main.getByRole('button', { name: 'Jam starten' }).click();
  for (const index of [0, 1, 2]) {
    await lena.main.getByRole('button', { name: '+ Titel hinzufügen' }).click();
    await lena.main.locator('#jamUploadList .row').nth(index).click();
    await lena.main.locator('#jamQueue .row').nth(index).waitFor();
  }
  const code = (await lena.main.locator('.jam-code b').textContent()) ?? '';

  await jonas.main.locator('#jamJoinCodeInput').fill(` ${code.toLowerCase()} `);
  await jonas.main.locator('#jamJoinCodeInput').press('Enter');
  // Discord's button leads here, and from here the system to the program.
  const link = (await fetch(`${server.address}/jam/${code}`, { redirect: 'manual' })).headers.get('location');
  await mira.app.evaluate(
    ({ app }, address) => app.emit('second-instance', {}, ['kavoron', address], ''),
    link,
  );
  await expect.poll(heardByAll, PATIENCE).toEqual(['1', '1', '1']);
  await mira.main.getByText('3 Personen dabei').waitFor();

  const distances = [];
  for (const track of ['2', '3', '1']) {
    await press(lena.main, 'next');
    await expect.poll(heardByAll, PATIENCE).toEqual([track, track, track]);
    distances.push(await distance());
  }
  expect(distances.toSorted((a, b) => a - b)[1]).toBeLessThan(300);
});

it('pauses for all, outlives an outage, and ends with its host', { timeout: 180_000 }, async () => {
  await press(lena.main, 'toggle');
  await expect.poll(heardByAll, PATIENCE).toEqual([undefined, undefined, undefined]);
  await press(lena.main, 'toggle');
  await expect.poll(heardByAll, PATIENCE).toEqual(['1', '1', '1']);

  // The host's network is gone: the role passes on, and who comes back is a guest.
  await lena.main.route('**/api/jam/**', (route) => route.abort());
  // By itself the server gives her fifteen seconds to come back.
  const host = server.world.account('lena');
  for (const jam of jams(server.world).values()) if (host && jam.has(host)) jam.see(host, 0);
  await jonas.main.locator('.jam-code').waitFor(PATIENCE);
  await press(jonas.main, 'next');
  await lena.main.unroute('**/api/jam/**');
  await lena.main.getByText('Mit Jonas').waitFor(PATIENCE);
  await expect.poll(heardByAll, PATIENCE).toEqual(['2', '2', '2']);

  await jonas.main.getByRole('button', { name: 'Verlassen' }).click();
  await mira.main.getByText('Sitzung beendet').waitFor(PATIENCE);
  await expect.poll(heardByAll, PATIENCE).toEqual([undefined, undefined, undefined]);
});

it('leads whoever has no mouse from the start to the first songs', async () => {
  const { keyboard } = lena.main;
  const add = lena.main.locator('button:focus', { hasText: '+ Titel hinzufügen' });
  await lena.main.getByRole('button', { name: 'Jam starten' }).press('Enter');
  await add.waitFor();
  // The queue lies before it, and is no stop as long as it is empty.
  await keyboard.press('Shift+Tab');
  expect(await lena.main.locator('#jamQueue').evaluate((list) => list.matches(':focus'))).toBe(false);
  await keyboard.press('Tab');
  await keyboard.press('Enter');
  await lena.main.getByRole('complementary', { name: 'Titel zur Jam hinzufügen' }).waitFor();
  await lena.main.locator('#jamUploadList .row').first().press('Enter');
  await lena.main.locator('#jamQueue .row').waitFor();
  await add.waitFor();
  await keyboard.press('Tab');
  expect(await lena.main.locator('#jamQueue .row').evaluate((row) => row.matches(':focus'))).toBe(true);
  await lena.main.getByRole('button', { name: 'Verlassen' }).press('Enter');
  await lena.main.locator('button:focus', { hasText: 'Jam starten' }).waitFor();

  // The keyboard goes from there the way the eye does.
  await lena.main.getByRole('button', { name: 'Neu', exact: true }).waitFor();
  const isInOrder = () =>
    lena.main.locator('#jamStartView button:visible').evaluateAll((buttons) => {
      const heights = buttons.map((button) => button.getBoundingClientRect().top);
      return heights.every((height, i) => i === 0 || height >= (heights[i - 1] ?? 0));
    });
  // A list that is drawn anew just then would have its old buttons nowhere.
  await expect.poll(isInOrder).toBe(true);
});
