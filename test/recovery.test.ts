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
  await rows.first().click();
  for (let changes = 0; changes < 8; changes++) {
    await main.locator('#dtbNextBtn').dispatchEvent('click');
    await main.waitForTimeout(300);
  }
  await expect.poll(time, PATIENCE).not.toBe('0:00');
});

it('goes on in the same song after seconds of errors', async () => {
  const slow = server.fault(FILE, { replyRate: 100_000 });
  await rows.first().click();
  await expect.poll(time, PATIENCE).not.toBe('0:00');
  slow();
  const busy = server.fault(FILE, { status: 503 });
  // To its middle, which hasn't arrived yet.
  await main.locator('#dtbSeek').click();
  const middle = await time();
  await main.waitForTimeout(2000);
  busy();
  await expect.poll(time, PATIENCE).not.toBe(middle);
  expect(await main.locator('#dtbTitle b').textContent()).toBe(await titleOf(0));
});

const time = () => main.locator('#dtbTimeCurrent').textContent();
const titleOf = (index: number) => rows.nth(index).locator('.row-title').textContent();
