/** `npm run shots`: pictures of the program's views at the usual sizes, to look at the design. */
import { mkdir, rm } from 'node:fs/promises';
import { build } from 'electron-vite';
import type { Page } from 'playwright-core';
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
const VIEWS: Record<string, (page: Page) => Promise<void>> = {
  home: openTab('download'),
  library: openTab('library'),
  playlists: openTab('playlists'),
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
};

const [wantedView] = process.argv.slice(2);
await build({ logLevel: 'warn' });
await rm(FOLDER, { recursive: true, force: true });
await mkdir(FOLDER, { recursive: true });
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

await Promise.all(ACCOUNTS.map(shoot));
await server.stop();
console.log(`The pictures lie in ${FOLDER}/`);
