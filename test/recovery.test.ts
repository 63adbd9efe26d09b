import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { launch } from './launch';

const PATIENCE = { timeout: 25_000 };
const FILE = 'GET /api/library/file/:name';

const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await page('main');
const rows = main.locator('#view-library .row');
const notice = (text: string) => main.locator('.toast.show', { hasText: text }).waitFor();

beforeAll(() => main.locator('[data-view="library"]').click());

it('stops after three songs that the server no longer has', async () => {
  const lift = server.fault(FILE, { status: 404 });
  await rows.first().click();
  await notice('weiter mit dem nächsten Song');
  await main
    .getByRole('button', { name: 'Abspielen', exact: true })
    .and(main.locator('#dtbPlayBtn'))
    .waitFor();
  await expect.poll(() => main.locator('#dtbTitle b').textContent()).toBe(await titleOf(2));
  lift();
});

it('goes on with the next song when one is gone', async () => {
  const gone = await rows.first().locator('.cover').getAttribute('data-cover');
  const next = await titleOf(1);
  server.world.account('lena')?.music.library.delete(gone ?? '');
  await rows.first().click();
  await notice('weiter mit dem nächsten Song');
  await expect.poll(() => seconds(main), PATIENCE).toBeGreaterThan(0);
  expect(await main.locator('#dtbTitle b').textContent()).toBe(next);
});

it('plays on after many quick changes', async () => {
  const lift = server.fault(FILE, { replyRate: 200_000 });
  await rows.first().click();
  for (let changes = 0; changes < 8; changes++) {
    await main.waitForTimeout(300);
    await main.locator('#dtbNextBtn').dispatchEvent('click');
  }
  await expect.poll(() => seconds(main), PATIENCE).toBeGreaterThan(0);
  lift();
});

it('goes on in the same song after seconds of errors', async () => {
  // A program that has played already fetches songs for later, and one of those could take the break.
  const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' });
  const main = await page('main');
  await main.locator('[data-view="library"]').click();
  // The first 21 seconds of a song arrive.
  server.fault(FILE, { cut: true, times: 1 });
  const lift = server.fault('/api/library', { status: 503 });
  const row = main.locator('#view-library .row').nth(4);
  await row.click();
  await expect.poll(() => seconds(main), PATIENCE).toBeGreaterThan(0);
  for (const _ of [5, 10, 15]) await main.locator('#dtbSeek').press('ArrowRight');
  lift();
  await expect.poll(() => seconds(main), PATIENCE).toBeGreaterThan(22);
  expect(await main.locator('#dtbTitle b').textContent()).toBe(await row.locator('.row-title').textContent());
});

async function seconds(page: Page): Promise<number> {
  const text = await page.locator('#dtbTimeCurrent').textContent();
  return Number(text?.split(':')[1]);
}
const titleOf = (index: number) => rows.nth(index).locator('.row-title').textContent();
