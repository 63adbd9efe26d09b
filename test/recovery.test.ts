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
  const lift = server.fault(FILE, { status: 404 });
  await rows.first().click();
  await notice('weiter mit dem nächsten Song');
  lift();
  await expect.poll(() => main.locator('#dtbTimeCurrent').textContent(), PATIENCE).not.toBe('0:00');
  expect(await main.locator('#dtbTitle b').textContent()).not.toBe(await titleOf(0));
});

it('plays on after many quick changes', async () => {
  const lift = server.fault(FILE, { replyRate: 200_000 });
  await rows.first().click();
  for (let changes = 0; changes < 8; changes++) {
    await main.waitForTimeout(300);
    await main.locator('#dtbNextBtn').dispatchEvent('click');
  }
  await expect.poll(seconds, PATIENCE).toBeGreaterThan(0);
  lift();
});

it('goes on in the same song after seconds of errors', async () => {
  // The first 21 seconds of a song arrive.
  server.fault(FILE, { cut: true, times: 1 });
  const lift = server.fault('/api/library', { status: 503 });
  await rows.nth(4).click();
  await expect.poll(seconds, PATIENCE).toBeGreaterThan(0);
  for (const _ of [5, 10, 15]) await main.locator('#dtbSeek').press('ArrowRight');
  lift();
  await expect.poll(seconds, PATIENCE).toBeGreaterThan(22);
  expect(await main.locator('#dtbTitle b').textContent()).toBe(await titleOf(4));
});

const seconds = async () => {
  const text = await main.locator('#dtbTimeCurrent').textContent();
  return Number(text?.split(':')[1]);
};
const titleOf = (index: number) => rows.nth(index).locator('.row-title').textContent();
