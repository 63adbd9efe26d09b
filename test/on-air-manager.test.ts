import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Launched, launch, playFirstSong } from './launch';

let program: Launched;
let main: Page;

const source = (name: string) => main.locator('#oamSrcs').getByRole('button', { name });
const level = (meter: string) => main.locator(`#oamMeter-${meter} output`).textContent();
const SILENT = '–∞';
const captures = () => program.app.evaluate(() => kavoronStandIn.captures.map(({ name }) => name));

beforeAll(async () => {
  program = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
  main = await program.page('main');
  await main.evaluate(() => window.KavoronSettings?.open('community'));
  await main.locator('#onairMgrToggle').check();
  await main.keyboard.press('Escape');
  await playFirstSong(main);
  await main.getByRole('button', { name: 'On Air Manager' }).click();
});

it('shows the levels of what the audience will hear', async () => {
  await expect.poll(() => level('music')).not.toBe(SILENT);
  await expect.poll(() => level('master')).not.toBe(SILENT);
  await source('Kavoron-Musik').click();
  await expect.poll(() => level('master')).toBe(SILENT);

  await source('Mikrofon').click();
  await expect.poll(() => level('mic')).not.toBe(SILENT);
  await expect.poll(() => level('master')).not.toBe(SILENT);
  await source('Mikrofon').click();
  await expect.poll(() => level('master')).toBe(SILENT);
});

it('shares the window that was picked, until that closes, and never anything else', async () => {
  await program.app.evaluate(() => {
    kavoronStandIn.captureSources = [
      { id: 'screen:1:0', name: 'Entire Screen', display_id: '1' },
      { id: 'window:1:0', name: 'Decks', display_id: '' },
    ];
  });
  const pick = async () => {
    await source('Bildschirm').click();
    await main.getByRole('button', { name: 'Decks' }).click();
  };
  const share = () => main.getByRole('button', { name: 'Teilen', exact: true }).click();

  await pick();
  await main.keyboard.press('Escape');
  await expect.poll(() => source('Bildschirm').textContent()).toContain('aus');
  await pick();
  await share();
  await expect.poll(() => source('Bildschirm').textContent()).toContain('geteilt');
  expect(await captures()).toEqual(['Decks']);
  await program.app.evaluate(() => kavoronStandIn.captures[0]?.end());
  await expect.poll(() => source('Bildschirm').textContent()).toContain('aus');

  await pick();
  await program.app.evaluate(() => void kavoronStandIn.captureSources.pop());
  await share();
  await main.getByRole('alert').filter({ hasText: 'Zugriff verweigert' }).waitFor();
  expect(await captures()).toEqual([]);
});
