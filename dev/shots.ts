/**
 * `npm run shots`: pictures of the program's views at the usual sizes, to look at the design, the main ones on one sheet in
 * several themes, and charts of the light show. `npm run shots -- home` makes those of one view, `npm run shots -- sheet`
 * and `npm run shots -- lights` the sheet and the charts alone.
 */
import { execFile } from 'node:child_process';
import { mkdir, rm } from 'node:fs/promises';
import { promisify } from 'node:util';
import { build } from 'electron-vite';
import type { Page } from 'playwright-core';
import { shootContactSheet } from './contact-sheet';
import { signIn, startProgram } from './program';
import { startPracticeServer } from './server/server';

const FOLDER = '.cache/shots';
const SIZES = [
  { width: 1280, height: 820 },
  { width: 900, height: 580 },
];
/** An ordinary library, an empty one, 10,000 tracks, and names that try to break the page. */
const ACCOUNTS = ['lena', 'leer', 'viel', 'wild'];

const openTab = (view: string) => (page: Page) => page.locator(`.tab-btn[data-view="${view}"]`).click();

/** What is done to see each view, one after the other; a view may need what the one before it did. */
const VIEWS = {
  home: openTab('download'),
  library: openTab('library'),
  playlists: openTab('playlists'),
  playlist: async (page) => {
    const playlist = page.locator('#playlistsList [data-pl]').first();
    if (await playlist.isVisible()) await playlist.click();
  },
  radio: openTab('radio'),
  onair: openTab('onair'),
  jam: openTab('jam'),
  playing: async (page) => {
    await openTab('library')(page);
    const row = page.locator('#view-library .row').first();
    if (!(await row.isVisible())) return;
    await row.click();
    await page.locator('#dtbTimeCurrent', { hasNotText: '0:00' }).waitFor({ state: 'attached' });
  },
  fullscreen: async (page) => {
    const title = page.locator('#dtbTitle');
    if (await title.isVisible()) await title.click();
  },
  settings: async (page) => {
    await page.keyboard.press('Escape');
    await page.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  },
  search: async (page) => {
    await page.keyboard.press('Escape');
    await page.keyboard.press('Control+K');
    await page.locator('#ksInput').fill('licht');
  },
} satisfies Record<string, (page: Page) => Promise<void>>;
/** Where people spend their hours, with music in the player's bar. */
const ON_SHEET = ['playing', 'home', 'playlists', 'playlist', 'search'] as const;

/** In a process of its own: it hears whole songs, which takes a while. */
const chartLights = () =>
  promisify(execFile)(process.execPath, ['--import', 'tsx', 'dev/light-charts/light-charts.ts', FOLDER]);

const [wantedView] = process.argv.slice(2);
const known = [...Object.keys(VIEWS), 'sheet', 'lights'];
if (wantedView && !known.includes(wantedView)) {
  console.error(`There is no "${wantedView}", only: ${known.join(', ')}.`);
  process.exit(1);
}
await rm(FOLDER, { recursive: true, force: true });
await mkdir(FOLDER, { recursive: true });
if (wantedView === 'lights') {
  await chartLights();
  console.log(`The charts lie in ${FOLDER}/`);
  process.exit();
}

await build({ logLevel: 'warn' });
const server = await startPracticeServer();

async function shoot(account: string): Promise<void> {
  const program = await startProgram({ server: server.address });
  const page = await program.page('main');
  if (account === ACCOUNTS[0]) await page.screenshot({ path: `${FOLDER}/sign-in.png` });
  await signIn(page, account);
  for (const [name, show] of Object.entries(VIEWS)) {
    await show(page);
    if (wantedView && wantedView !== name) continue;
    for (const size of SIZES) {
      await page.setViewportSize(size);
      // Covers and motion settle.
      await page.waitForTimeout(700);
      await page.screenshot({ path: `${FOLDER}/${name}-${account}-${size.width}.png` });
    }
  }
  await program.close();
}

async function shootSheet(): Promise<void> {
  const program = await startProgram({ server: server.address });
  const page = await program.page('main');
  await signIn(page, ACCOUNTS[0]);
  const views = ON_SHEET.map((name) => VIEWS[name]);
  await shootContactSheet(page, views, `${FOLDER}/sheet.png`);
  await program.close();
}

if (wantedView === 'sheet') await shootSheet();
else await Promise.all([...ACCOUNTS.map(shoot), ...(wantedView ? [] : [shootSheet(), chartLights()])]);
await server.stop();
console.log(`The pictures lie in ${FOLDER}/`);
