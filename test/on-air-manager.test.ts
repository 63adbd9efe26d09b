import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { itOnStandIn, type Launched, launch, playFirstSong } from './launch';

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
  const music = main.getByRole('slider', { name: 'Kavoron-Musik' });
  expect(await music.getAttribute('aria-valuetext')).toBe('100%');
  await music.press('ArrowLeft');
  expect(await music.getAttribute('aria-valuetext')).toBe('99%');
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

itOnStandIn('shares the window that was picked, until that closes, and never anything else', async () => {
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

  // Messages that wait stand before the own window's name.
  await main.evaluate(() => {
    document.title = `(2) ${document.title}`;
  });
  await pick();
  expect(await main.locator('.oam-pick .cut').allTextContents()).toEqual(['Ganzer Bildschirm', 'Decks']);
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

it('paints the picture on the page where no worker can compose it', async () => {
  await main.evaluate(() => localStorage.setItem('kavoron_onair_comp', '0'));
  await main.reload();
  await main.getByRole('button', { name: 'On Air Manager' }).click();
  await source('Kamera').click();
  const green = () =>
    main.evaluate(() => {
      const pen = document.querySelector<HTMLCanvasElement>('.oam-stage canvas')?.getContext('2d');
      return pen?.getImageData(pen.canvas.width - 20, pen.canvas.height / 2, 1, 1).data[1];
    });
  await expect.poll(green).toBeGreaterThan(100);
});
