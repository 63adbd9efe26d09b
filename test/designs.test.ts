import type { Page } from 'playwright-core';
import { afterAll, expect, it } from 'vitest';
import { Client } from '../dev/server/client';
import { launch } from './launch';

const { page, server } = await launch({ server: { accounts: ['lena'] }, as: 'lena' }, afterAll);
const main = await page('main');
const studio = main.locator('#designStudio');
const colorOf = (window: Page, name: string) =>
  window.evaluate((name) => getComputedStyle(document.documentElement).getPropertyValue(name), name);
const open = async () => {
  await main.locator('#sidebar').getByRole('button', { name: 'Einstellungen' }).click();
  await main.locator('.st-item[data-key="design"]').click();
  await main.getByRole('button', { name: 'Design-Studio' }).click();
  await studio.getByText('Keine Änderungen').waitFor();
};
const confirm = (answer: string) =>
  main.locator('#modalOverlay').getByRole('button', { name: answer }).click();

it('shows a draft on the page, and puts the old look back when it is dropped', async () => {
  await open();
  await studio.getByText('Sunset').click();
  expect(await colorOf(main, '--cyan')).toBe('#FF8A3D');
  await studio.getByText('Farben').click();
  const hex = studio.getByLabel('Hex');
  await hex.fill('#abc');
  await hex.press('Tab');
  expect(await hex.inputValue()).toBe('#FF8A3D');
  await studio.locator('#dsColor').evaluate((picker: HTMLInputElement) => {
    picker.value = '#33d999';
    picker.dispatchEvent(new Event('input', { bubbles: true }));
  });
  await expect.poll(() => colorOf(main, '--cyan')).toBe('#33D999');
  expect(await hex.inputValue()).toBe('#33D999');

  await main.keyboard.press('Escape');
  await confirm('Abbrechen');
  expect(await colorOf(main, '--cyan')).toBe('#33D999');
  await main.keyboard.press('Escape');
  await confirm('OK');
  await studio.waitFor({ state: 'hidden' });
  expect(await colorOf(main, '--cyan')).toBe('#00d9ff');
});

it('takes a design over, also in the mini-player, and after a restart from the first picture on', async () => {
  await main.getByRole('button', { name: 'Mini-Player' }).click();
  const mini = await page('mini');
  await mini.locator('#mpPlayBtn').waitFor();
  await open();
  await studio.getByText('Designs', { exact: true }).click();
  await studio.getByText('Community', { exact: true }).click();
  await studio.getByRole('button', { name: 'Leuchtturm' }).click();
  await studio.getByText('Übernehmen').click();
  await studio.waitFor({ state: 'hidden' });
  for (const window of [main, mini]) {
    await expect.poll(() => colorOf(window, '--bg')).toBe('#F4F1EA');
    expect(await window.getAttribute('html', 'data-theme')).toBe('custom-light');
  }
  await main.reload({ waitUntil: 'commit' });
  await main.locator('body').waitFor({ state: 'attached' });
  expect(await colorOf(main, '--bg')).toBe('#F4F1EA');
  await main.locator('#authGate').waitFor({ state: 'hidden' });
  await main.evaluate(() => window.KavoronDesignStudio?.apply(null));
});

it('saves a design, shares it, and keeps it in the list when the server refuses to delete it', async () => {
  await main.evaluate(() => window.KavoronDesignStudio?.open('designs'));
  // Without an answer nobody knows whether there are none.
  server.fault('GET /api/themes/mine', { cut: true, times: 1 });
  await studio.getByText('Meine', { exact: true }).click();
  await studio.getByText('Server nicht erreichbar').waitFor();
  await studio.getByText('Aktuelles Design speichern').click();
  await studio.getByText('Speichern', { exact: true }).click();
  await studio.getByText('Bitte einen Namen eingeben.').waitFor();
  await studio.getByLabel('Name').fill('Feierabend');
  // It is there all the same, so the user needn't save it again.
  server.fault('POST /api/themes', { cut: true, times: 1 });
  await studio.getByText('Speichern', { exact: true }).evaluate((button: HTMLElement) => {
    button.click();
    button.click();
  });
  const tile = studio.getByRole('button', { name: 'Feierabend' });
  await tile.getByText('öffentlich').waitFor();
  await studio.getByRole('button', { name: 'Öffentlich/Privat' }).click();
  await tile.getByText('privat').waitFor();

  const lift = server.fault('POST /api/themes/:id/delete', { status: 409, error: 'Gerade nicht möglich' });
  const remove = async () => {
    await studio.getByRole('button', { name: 'Löschen' }).click();
    await confirm('OK');
  };
  await remove();
  await main.getByText('Gerade nicht möglich').waitFor();
  expect(await tile.count()).toBe(1);
  lift();
  await remove();
  await tile.waitFor({ state: 'detached' });
});

it('carries the look to another device of the account', async () => {
  await main.evaluate(() => window.KavoronDesignStudio?.close(true));
  await main.evaluate(() => window.KavoronDesignStudio?.apply({ accent: '#FACC15' }));
  const account = Client.as(server, 'lena');
  await expect.poll(async () => (await account.get('/api/me/design')).data.theme.accent).toBe('#FACC15');
  const other = await launch({ server, as: 'lena' });
  const second = await other.page('main');
  await expect.poll(() => colorOf(second, '--cyan'), { timeout: 20_000 }).toBe('#FACC15');
});
