/** What playing a cached song costs: the time from a click to its sound, and the work of a page that nobody sees. */
import type { Page } from 'playwright-core';
import { type Program, signIn, startProgram } from '../program';
import { startPracticeServer } from '../server/server';
import { type BenchRow, median } from './row';
import { bringHelper, compareTimeToSound, type Start } from './sound';

/** It sounds from its first sample on. */
const TRACK = 'Umspannwerk Sieben - Drehstromballett.flac';
const ROUNDS = 5;
const ROUND_TIME = 4000;
/** The share of a core that our page may use beyond an empty one. */
const MOST_WORK = 0.03;

/** Puts what plays a cached song on the page's window, by the program and by a bare media element. */
export async function prepareCachedSong(page: Page): Promise<void> {
  await bringHelper(page);
  await page.locator('[data-view="library"]').click();
  await page.locator('#librarySearch').fill(TRACK);
  // A hidden window has no keyboard, and so no blinking caret.
  await page.locator('#librarySearch').blur();
  await page.evaluate(async (track) => {
    const token = localStorage.getItem('kavoron_auth_token') ?? '';
    window.DesktopBridge?.prefetchTracks(1, [track], token);
    while ((await window.DesktopBridge?.mediaCacheInfo())?.count !== 1) {
      await new Promise((resolve) => setTimeout(resolve, 50));
    }
    const start: Start = {
      own: () => document.querySelector<HTMLElement>('#libraryRows .row')?.click(),
      bareAddress: () => `kavoron-media://track/1/${encodeURIComponent(track)}?token=${token}`,
    };
    Object.assign(window, { start });
  }, TRACK);
}

export async function benchPlayback(): Promise<BenchRow[]> {
  const server = await startPracticeServer({ accounts: ['lena'] });
  const program = await startProgram({ server: server.address });
  try {
    const page = await program.page('main');
    await signIn(page);
    await prepareCachedSong(page);
    return [
      {
        name: 'cached song from a click to its sound, against a bare media element',
        ratio: await compareTimeToSound(page),
        limit: 1 / 1.5,
      },
      {
        name: 'unused part of a core while a song plays in a hidden window, against an empty page',
        ratio: 1 - (await workBeyondEmptyPage(program, page)),
        limit: 1 - MOST_WORK,
      },
    ];
  } finally {
    await program.close();
    await server.stop();
  }
}

/** The share of one core. The pages take turns, so that a busy moment strikes both. */
async function workBeyondEmptyPage(program: Program, page: Page): Promise<number> {
  const address = await page.evaluate(() => (Reflect.get(window, 'start') as Start).bareAddress(0));
  await program.app.evaluate(({ BrowserWindow }) => {
    for (const window of BrowserWindow.getAllWindows()) window.hide();
    const webPreferences = { backgroundThrottling: false };
    return new BrowserWindow({ show: false, webPreferences }).loadURL('data:text/html,<title>Empty</title>');
  });
  const empty = program.app.windows().find((window) => window.url().startsWith('data:'));
  if (!empty) throw new Error('The empty page did not open');
  await bringHelper(empty);
  await empty.evaluate((address) => {
    const audio = new Audio(address);
    Object.assign(window, { toggle: () => void (audio.paused ? audio.play() : audio.pause()) });
  }, address);
  await page.evaluate(() =>
    Object.assign(window, { toggle: () => document.getElementById('dtbPlayBtn')?.click() }),
  );

  const differences: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    differences.push((await workWhilePlaying(page)) - (await workWhilePlaying(empty)));
  }
  return median(differences);
}

async function workWhilePlaying(page: Page): Promise<number> {
  const toggle = () => page.evaluate(() => Reflect.get(window, 'toggle')());
  await toggle();
  // The start of a song has work of its own.
  await page.waitForTimeout(1000);
  const work = await workDuring(page, ROUND_TIME);
  await toggle();
  return work;
}

/** The share of one core that the page's process uses in the next so many milliseconds. */
export async function workDuring(page: Page, time: number): Promise<number> {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const read = async () => {
    const { metrics } = await session.send('Performance.getMetrics');
    const valueFor = (name: string) => metrics.find((metric) => metric.name === name)?.value ?? Number.NaN;
    return { worked: valueFor('ProcessTime'), now: valueFor('Timestamp') };
  };
  const before = await read();
  await page.waitForTimeout(time);
  const after = await read();
  await session.detach();
  return (after.worked - before.worked) / (after.now - before.now);
}
