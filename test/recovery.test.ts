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

const titleOf = (index: number) => rows.nth(index).locator('.row-title').textContent();
