import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { type Launched, launch } from './launch';

/** A red picture, twice as wide as high. */
const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="1200" height="600"><path fill="red" d="M0 0h1200v600H0z"/></svg>`;

let server: Launched['server'];
let main: Page;

beforeAll(async () => {
  const program = await launch({ as: 'lena', server: { accounts: ['lena', 'jonas'] } }, afterAll);
  server = program.server;
  main = await program.page('main');
});

it('shows friends the picture, the words and the badges that somebody chose', async () => {
  const jonas = Client.as(server, 'jonas');
  const chip = main.getByRole('button', { name: 'Dein Profil' });
  await chip.click();

  const png = await main.evaluate(async (svg) => {
    const picture = new Image();
    picture.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
    await picture.decode();
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 600 });
    canvas.getContext('2d')?.drawImage(picture, 0, 0);
    return canvas.toDataURL().split(',')[1] ?? '';
  }, PICTURE);
  const chooser = main.waitForEvent('filechooser');
  await main.getByRole('button', { name: 'Profilbild ändern' }).click();
  const file = { name: 'ich.png', mimeType: 'image/png', buffer: Buffer.from(png, 'base64') };
  await (await chooser).setFiles(file);
  await main.getByText('Profilbild gespeichert').waitFor();
  // At once: the friends' next answer would bring it anyway.
  const pictures = await main
    .locator('#kavMeAv .kf-pic, .kf-face .kf-pic')
    .evaluateAll((all) => all.map((picture) => picture.getAttribute('src')));
  const { avatar } = await jonas.get('/api/profile/1');
  expect(pictures).toEqual([server.address + avatar, server.address + avatar]);
  const shown = chip.locator('img');
  await expect
    .poll(() => shown.evaluate((picture: HTMLImageElement) => [picture.naturalWidth, picture.naturalHeight]))
    .toEqual([512, 512]);

  await main.getByRole('button', { name: 'Profil bearbeiten' }).click();
  const editor = main.locator('#pfEdit');
  await editor.getByLabel('Status').fill('Heute laut');
  await editor.getByRole('button', { name: 'Halloween' }).click();
  await main.getByText('Höchstens 3 Abzeichen').waitFor();
  for (const name of ['250 Stunden', 'Halloween']) await editor.getByRole('button', { name }).first().click();
  await editor.getByRole('button', { name: 'Speichern' }).click();
  await main.getByText('Profil gespeichert').waitFor();
  await main.locator('.kf-hero').getByText('Heute laut').waitFor();
  await main.keyboard.press('Escape');

  const { status, showcase } = await jonas.get('/api/profile/1');
  expect([status, showcase]).toEqual(['Heute laut', ['explorer', 'streak_7', 'halloween']]);
  expect((await jonas.get('/api/friends')).friends[0]).toMatchObject({ avatar, flair: { badges: showcase } });
});

it('opens a profile without a word from the server, and says when there is none', async () => {
  const open = () =>
    main.evaluate(() => {
      window.KavoronProfileUI?.openCard(2);
    });
  const card = main.locator('#pfPop');
  const lift = server.fault('GET /api/profile/:id', { missing: true });
  await open();
  await card.getByText('Server-Update nötig').waitFor();
  lift();
  server.fault('GET /api/profile/:id', { delay: 700, times: 1 });
  await open();
  await card.getByText('Lädt …').waitFor();
  await card.getByRole('heading', { name: 'Jonas' }).waitFor();
  await main.keyboard.press('Escape');
  await card.waitFor({ state: 'detached' });
});
