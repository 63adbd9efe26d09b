import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type Launched, launch } from './launch';

let program: Launched;
let main: Page;

const LIVE_RED = [255, 59, 92];

async function openManager(): Promise<void> {
  await main.getByRole('button', { name: 'On Air Manager' }).click();
  await main.locator('#oamSrcs').getByRole('button', { name: 'Kamera' }).click();
}

/** Whether the picture's upper left corner has the badge, which shows only beside a source. */
function hasBadge(selector: string): Promise<boolean> {
  return main.locator(selector).evaluate((stage: HTMLVideoElement | HTMLCanvasElement, red) => {
    const pen = new OffscreenCanvas(1280, 720).getContext('2d');
    pen?.drawImage(stage, 0, 0, 1280, 720);
    const color = pen?.getImageData(28, 32, 1, 1).data;
    return red.every((value, index) => Math.abs(value - (color?.[index] ?? 0)) < 16);
  }, LIVE_RED);
}

beforeAll(async () => {
  program = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
  main = await program.page('main');
  await main.evaluate(() => window.KavoronSettings?.open('community'));
  await main.locator('#onairMgrToggle').check();
  await main.keyboard.press('Escape');
  await openManager();
});

it('shows what viewers see, and goes on making it in a minimised window', async () => {
  await expect.poll(() => hasBadge('.oam-pv')).toBe(true);
  await program.app.evaluate(({ BrowserWindow }) => {
    for (const window of BrowserWindow.getAllWindows()) window.minimize();
  });
  const pictures = await main.locator('.oam-pv').evaluate(async (preview: HTMLVideoElement) => {
    const [track] = (preview.srcObject as MediaStream).getVideoTracks();
    const reader = new MediaStreamTrackProcessor({
      track: track?.clone() as MediaStreamVideoTrack,
    }).readable.getReader();
    let count = 0;
    for (const end = performance.now() + 3000; performance.now() < end; count++) {
      (await reader.read()).value?.close();
    }
    return count;
  });
  // Without a source there would be two a second.
  expect(pictures).toBeGreaterThan(15);
});

it('is painted by the page where there is no worker for it', async () => {
  await main.evaluate(() => localStorage.setItem('kavoron_onair_comp', '0'));
  await main.reload();
  await openManager();
  await expect.poll(() => hasBadge('.oam-stage canvas')).toBe(true);
});
