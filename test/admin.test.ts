import { expect, it } from 'vitest';
import { unlockAdminArea } from './admin';
import { launch, signIn } from './launch';

it('lets an administrator find one of 20,000 accounts, lock it, and write to everybody', async () => {
  const { page, server } = await launch({ as: 'admin', server: { accounts: ['admin', 'lena'] } });
  const main = await page('main');
  const tab = (name: string) => main.getByRole('tab', { name, exact: true }).click();
  await unlockAdminArea(main, server);

  // In the smallest window, who is there takes no more room than the settings leave.
  await main.setViewportSize({ width: 900, height: 580 });
  await main.locator('#admLive .lv-u').first().waitFor();
  const settings = await main.locator('#sidebarFooter [data-click="settings"]').boundingBox();
  expect((settings?.y ?? 580) + (settings?.height ?? 0)).toBeLessThan(572);
  await main.setViewportSize({ width: 1280, height: 820 });

  await tab('Nutzer');
  await main.getByPlaceholder('Name, E-Mail oder Konto-Nr. suchen').fill('4711');
  const account = main.locator('.adm-user[data-user="4711"]');
  await account.locator('.adm-row').click();
  for (const name of ['Zum Admin machen', 'Admin-Rechte entziehen']) {
    await account.getByRole('button', { name }).click();
    await main.locator('.modal-box').getByRole('button', { name: 'OK' }).click();
  }
  await account.getByRole('button', { name: 'Zum Admin machen' }).waitFor();

  // It is locked also when only the answer gets lost.
  server.fault('POST /api/admin/users/:id/ban', { cut: true, times: 1 });
  await account.getByRole('button', { name: 'Sperren' }).click();
  await main.locator('.modal-box').getByRole('button', { name: 'OK' }).click();
  await account.getByRole('button', { name: 'Entsperren' }).waitFor();

  // Enter on "Abbrechen" cancels; a refusal is told.
  await account.getByRole('button', { name: 'Konto löschen' }).click();
  const dialog = main.locator('.adm-modal');
  await dialog.getByRole('button', { name: 'Abbrechen' }).press('Enter');
  await dialog.waitFor({ state: 'detached' });
  await account.getByRole('button', { name: 'Konto löschen' }).click();
  await dialog.locator('input').fill('jemand@example.com');
  await dialog.locator('input').press('Enter');
  await main.getByText('Die E-Mail stimmt nicht überein').waitFor();
  await account.getByRole('button', { name: 'Entsperren' }).waitFor();

  await tab('Nachricht an alle');
  await main.locator('#admAnnText').fill('Gleich <b>Wartung</b>');
  await main.getByRole('button', { name: 'An alle senden' }).click();
  // It went out, though the answer got lost.
  server.fault('POST /api/adminx/announce', { cut: true, times: 1 });
  await dialog.getByRole('button', { name: 'Senden' }).click();
  await main.getByText('Nachricht ist raus').waitFor();
  await main.locator('#kavAnnounce.on', { hasText: 'Gleich <b>Wartung</b>' }).waitFor();

  // A session that the server has ended locks the area.
  const lift = server.fault('GET /api/adminx/log', { status: 401, error: 'Der Admin-Bereich ist gesperrt' });
  await tab('Protokoll');
  await main.getByRole('heading', { name: 'Admin-Bereich gesperrt' }).waitFor();
  lift();
  expect(await main.evaluate(() => sessionStorage.getItem('kavoron_admin_session'))).toBeNull();

  // Somebody else sees nothing of it, but the message.
  await main.evaluate(() => localStorage.clear());
  await main.reload();
  await signIn(main, 'lena');
  await main.locator('#kavAnnounce.on', { hasText: 'Gleich' }).waitFor();
  expect(await main.evaluate(() => window.KavoronAdmin?.isAdmin)).toBe(false);
  expect(await main.locator('#admLive').count()).toBe(0);
});
